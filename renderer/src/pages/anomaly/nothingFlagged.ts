import type { TimePeriod } from '#common/billRecords.ts';
import { monthEnd, monthStart } from '#common/period.ts';

/** The message that no day of a period is flagged; one month is called so. Both are days. */
export const nothingFlagged = ({ start, end }: TimePeriod) =>
  start === monthStart(start) && end === monthEnd(start) ? 'anomaly.empty' : 'billOverview.anomaly.none';
