import type { TimePeriod } from '#common/billRecords.ts';
import { monthEnd, monthStart } from '#common/period.ts';

/**
 * The message that no day of a period is flagged; one month is called so. Both ends are days. `days`: what was judged;
 * of days without costs nobody can tell.
 */
export function nothingFlagged({ start, end }: TimePeriod, days: readonly { noData?: boolean }[]) {
  if (days.length > 0 && days.every(({ noData }) => noData)) return 'anomaly.noData';
  return start === monthStart(start) && end === monthEnd(start) ? 'anomaly.empty' : 'billOverview.anomaly.none';
}
