import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';

interface SegToggleProps {
  value: string;
  onChange: (value: string) => void;
  options: readonly { value: string; label: string }[];
}

/** A few views of one thing; they wrap where they have no room. */
export const SegToggle = (props: SegToggleProps) => <SegmentedSwitch {...props} className="flex-wrap" />;
