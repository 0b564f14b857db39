import type { TimePeriod } from '#common/billRecords.ts';
import { isWholeMonths, monthEnd } from '#common/period.ts';
import type { K8sSpan } from '#page/api/K8sService.ts';

/** The days of a month that belong to a span, where these aren't all. */
export function partOfMonth(month: string, { from, to }: Pick<K8sSpan, 'from' | 'to'>): TimePeriod | undefined {
  const [first, last] = [`${month}-01`, monthEnd(month)];
  const days = { start: from > first ? from : first, end: to < last ? to : last };
  return isWholeMonths(days.start, days.end) ? undefined : days;
}
