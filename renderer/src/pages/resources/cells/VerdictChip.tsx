/*
 * Shows one verdict as a rounded chip in the colours of its tone.
 */
import { cn } from '#page/components/classNames.ts';
import { CHIP_TONE } from './flags.ts';
import type { Verdict } from './verdictsOf.ts';

/** What to make of a resource. */
export function VerdictChip({ label, tone }: Verdict) {
  // The dot is filled with the current text colour, so it follows the tone by itself.
  return (
    <span
      className={cn('inline-flex h-5 items-center gap-1.5 rounded-full px-2 text-[11px] font-medium', CHIP_TONE[tone])}
    >
      <span aria-hidden className="size-1.5 rounded-full bg-current" />
      {label}
    </span>
  );
}
