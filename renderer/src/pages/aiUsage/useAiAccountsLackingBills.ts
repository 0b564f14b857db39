import type { TimePeriod } from '#common/billRecords.ts';
import { addDays, monthStart, shiftMonth } from '#common/period.ts';
import { listAiUsageAggSpan } from '#page/api/billSpans.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useAccountsLackingBills } from '#page/billParts/aggregate/useAccountsLackingBills.ts';
import { type AccountCost, accountCosts, modelRows } from './modelRows.ts';

/**
 * Which accounts lack bills of a period that may hold AI usage: those that had some in it or in the year before. `costs`: what
 * is known of the period.
 */
export function useAiAccountsLackingBills(
  accountIds: readonly string[],
  costs: readonly AccountCost[],
  period: TimePeriod,
  toCurrency: string,
): ReturnType<typeof useAccountsLackingBills> {
  const first = monthStart(period.start);
  const isLacking = useAccountsLackingBills(accountIds, period, toCurrency).accounts.length > 0;
  const earlier = useAsyncData(
    async () => {
      const request = { toCurrency, accountId: '', hasLimit: false };
      const buckets = await listAiUsageAggSpan(request, shiftMonth(first, -12), addDays(first, -1), 'monthly');
      return accountCosts(modelRows(buckets)).map(({ id }) => id);
    },
    [first, toCurrency],
    { enabled: isLacking },
  ).data;
  const users = new Set([...costs.map(({ id }) => id), ...(earlier ?? [])]);
  return useAccountsLackingBills(
    accountIds.filter(id => users.has(id)),
    period,
    toCurrency,
  );
}
