import { cn } from '#page/components/classNames.ts';
import { CHIP_TONE } from './flags.ts';

interface VerdictChipProps {
  label: string;
  /** "orange", "blue" or anything else for grey. */
  tone: string;
}

/** What to make of a resource. */
export function VerdictChip({ label, tone }: VerdictChipProps) {
  const look = CHIP_TONE[tone === 'orange' || tone === 'blue' ? tone : 'grey'];
  return (
    <span className={cn('inline-flex h-5 items-center gap-1.5 rounded-full px-2 text-[11px] font-medium', look)}>
      <span aria-hidden className="size-1.5 rounded-full bg-current" />
      {label}
    </span>
  );
}
