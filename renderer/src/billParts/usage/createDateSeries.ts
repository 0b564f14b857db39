import { fmt } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';

/** The days, or for "monthly" the months, of a time axis from one local day to another. */
export function createDateSeries(start: Date, end: Date, granularity: string): string[] {
  const period = { start: fmt(start), end: fmt(end) };
  if (period.start > period.end) return [];
  return bucketsOf(period, granularity === 'monthly' ? 'monthly' : 'daily');
}
