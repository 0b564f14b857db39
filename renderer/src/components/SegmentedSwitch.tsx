import type { ReactNode } from 'react';
import { Tabs, TabsList, TabsTrigger } from './Tabs.tsx';

interface SegmentedSwitchProps<Value extends string> {
  value: Value;
  options: readonly { value: Value; label: ReactNode }[];
  onChange: (value: Value) => void;
  ariaLabel?: string;
  className?: string;
  /** Of each choice. */
  optionClassName?: string;
}

/** A few choices side by side in one frame, of which one holds. */
export function SegmentedSwitch<Value extends string>({
  value,
  options,
  onChange,
  ariaLabel,
  className,
  optionClassName,
}: SegmentedSwitchProps<Value>) {
  return (
    <Tabs value={value} onValueChange={next => onChange(next as Value)}>
      <TabsList variant="segmented" aria-label={ariaLabel} className={className}>
        {options.map(option => (
          <TabsTrigger key={option.value} value={option.value} className={optionClassName}>
            {option.label}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
  );
}
