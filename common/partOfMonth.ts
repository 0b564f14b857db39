import type { TimePeriod } from './billRecords.ts';
import { isWholeMonths, monthEnd } from './period.ts';

/** The days of a month that belong to a span, where these aren't all. */
export function partOfMonth(month: string, { from, to }: { from: string; to: string }): TimePeriod | undefined {
  const [first, last] = [`${month}-01`, monthEnd(month)];
  const days = { start: from > first ? from : first, end: to < last ? to : last };
  return isWholeMonths(days.start, days.end) ? undefined : days;
}
