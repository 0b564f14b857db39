import type { TimePeriod } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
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

/** The accounts of which the bills begin after others' within a range, each with its first month. `months`: as above. */
export function begunWithin(months: readonly BriefAccount[]): string[] {
  const first = new Map<string, BriefAccount>();
  for (const bill of months) {
    const id = bill.accountId ?? bill.id;
    if (!first.has(id)) first.set(id, bill);
  }
  const names = distinctNames(Array.from(first, ([id, { name }]) => ({ id, name })));
  const hasCost = ({ payment, invoice }: BriefAccount) => !!(payment.curr?.total || invoice.curr?.total);
  const billed = new Set(months.filter(hasCost).map(({ id, accountId = id }) => accountId));
  return Array.from(first).flatMap(([id, { timestamp }]) =>
    timestamp === months[0]?.timestamp || !billed.has(id) ? [] : `${names.get(id)} (${timestamp})`,
  );
}
