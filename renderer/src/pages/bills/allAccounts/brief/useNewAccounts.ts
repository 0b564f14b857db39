import type { Metric, PBill } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { homeAccounts } from '#common/estimates.ts';
import { firstBilled } from '#common/hadBill.ts';
import { monthBefore, monthEnd } from '#common/period.ts';
import { useAccountTotals } from '#page/api/useAccountTotals.ts';
import { newAccounts } from '#page/billParts/aggregate/briefAccounts.ts';
import { useLackingBills } from '#page/billParts/aggregate/useMissingBills.ts';

/**
 * The accounts that the month before a single one lacks, which stands beside it: those whose bills begin in this month or
 * within that one, and those whose bill of the month before is missing, each with that one. `bills`: as the engine gave them,
 * before they are compared by days.
 */
export function useNewAccounts(bills: readonly PBill[], currency: string, kind: Metric) {
  const month = bills.length === 1 && bills[0]?.timestamp.length === 7 ? bills[0].timestamp : '';
  const accounts = (month && bills[0]?.vIzoze) || [];
  const first = firstBilled(accounts, ({ id }) => id);
  const before = month && monthBefore(month);
  const timePeriod = { start: before, end: before };
  const { data } = useAccountTotals({ granularity: 'monthly', timePeriod }, currency, first.size > 0);
  const listed = first.size > 0 ? (data ?? []).flatMap(({ vIzoze }) => vIzoze ?? []) : [];
  const unbilled = listed.filter(({ id }) => first.has(id));
  const missing = useLackingBills(homeAccounts({ vIzoze: unbilled }, kind), before && monthEnd(before));
  const names = distinctNames(accounts);
  return {
    begun: newAccounts(
      month,
      accounts,
      listed.map(({ id }) => id),
    ),
    missing: missing.map(({ id }) => `${names.get(id)} (${before})`),
  };
}
