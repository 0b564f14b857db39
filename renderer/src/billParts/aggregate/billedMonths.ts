import type { TimePeriod } from '#common/billRecords.ts';
import { isWholeMonths } from '#common/period.ts';
import type { BriefAccount } from './BriefAccount.ts';

/**
 * How many months of a longer period there are bills of, where the first were over before any: accounts that were connected
 * within a year, or after it, bring only some of its months. Undefined for others. `bills`: each month by itself.
 */
export function billedMonths(
  bills: readonly Pick<BriefAccount, 'timestamp' | 'noData'>[],
  { start, end }: TimePeriod,
): number | undefined {
  const months = new Set(bills.flatMap(({ timestamp = '', noData }) => (noData ? [] : timestamp.slice(0, 7))));
  const isShort = isWholeMonths(start, end) && [...months].every(month => month > start.slice(0, 7));
  return isShort && months.size > 0 ? months.size : undefined;
}
