import { shiftMonth } from '#common/period.ts';

/** So many months, this one at the end. */
export const recentMonths = (range: number, now: string): string[] =>
  Array.from({ length: range }, (_, index) => shiftMonth(now, index - range + 1).slice(0, 7));

/** Below the whole, however little is missing, a figure never reads as if nothing were. */
export function cellText(percent: number): string {
  // 0.58 × 100 is a little less than 58.
  const exact = percent + 0.000001;
  if (exact >= 100) return '✓';
  if (percent <= 0) return '0%';
  return percent < 1 ? '<1%' : `${Math.floor(exact)}%`;
}
