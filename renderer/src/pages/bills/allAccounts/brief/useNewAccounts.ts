import type { PBill } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { firstBilled } from '#common/hadBill.ts';
import { monthBefore } from '#common/period.ts';
import { useAccountTotals } from '#page/api/useAccountTotals.ts';

/**
 * The accounts whose bills begin in a single month, each with that month: the one before, which stands beside it, lacks them.
 * One that merely cost nothing then is listed there, which is read where an account may be new. `bills`: as the engine gave
 * them, before they are compared by days.
 */
export function useNewAccounts(bills: readonly PBill[], currency: string): string[] {
  const month = bills.length === 1 && bills[0]?.timestamp.length === 7 ? bills[0].timestamp : '';
  const accounts = (month && bills[0]?.vIzoze) || [];
  const first = firstBilled(accounts, ({ id }) => id);
  const before = month && monthBefore(month);
  const timePeriod = { start: before, end: before };
  const { data } = useAccountTotals({ granularity: 'monthly', timePeriod }, currency, first.size > 0);
  const known = new Set(data?.flatMap(({ vIzoze }) => (vIzoze ?? []).map(({ id }) => id)));
  // Before the first bill of all there is nothing to compare with.
  if (known.size === 0) return [];
  const names = distinctNames(accounts);
  return [...first].filter(id => !known.has(id)).map(id => `${names.get(id)} (${month})`);
}
