import type { ProvAccount } from '#common/accountRecords.ts';
import type { TimePeriod } from '#common/billRecords.ts';
import { addDays, monthStart, shiftMonth } from '#common/period.ts';
import { listAiUsageAggSpan } from '#page/api/billSpans.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useAccountsLackingBills } from '#page/billParts/aggregate/useAccountsLackingBills.ts';
import { useBillsToCome } from '#page/billParts/aggregate/useBillsToCome.ts';
import { type AccountCost, accountCosts, modelRows } from './modelRows.ts';

/**
 * Which accounts may have AI usage in a period, since they had some in it or in the year before, and which of them lack bills of
 * it. `costs`: what is known of the period, in which an account that is billed later than others may not be yet.
 */
export function useAiAccountsLackingBills(
  accounts: readonly Pick<ProvAccount, 'id' | 'name'>[],
  costs: readonly AccountCost[],
  period: TimePeriod,
  toCurrency: string,
): { users: typeof accounts; lacking: ReturnType<typeof useAccountsLackingBills> } {
  const first = monthStart(period.start);
  const idsOf = (some: typeof accounts) => some.map(({ id }) => id);
  const known = new Set(idsOf(costs));
  const isLacking = useAccountsLackingBills(idsOf(accounts), period, toCurrency).accounts.length > 0;
  const others = accounts.filter(({ id }) => !known.has(id));
  const isLate = useBillsToCome(others, period.end).length > 0;
  const earlier = useAsyncData(
    async () => {
      const request = { toCurrency, accountId: '', hasLimit: false };
      const buckets = await listAiUsageAggSpan(request, shiftMonth(first, -12), addDays(first, -1), 'monthly');
      return accountCosts(modelRows(buckets)).map(({ id }) => id);
    },
    [first, toCurrency],
    { enabled: isLacking || isLate },
  ).data;
  const users = accounts.filter(({ id }) => known.has(id) || earlier?.includes(id));
  return { users, lacking: useAccountsLackingBills(idsOf(users), period, toCurrency) };
}
