import { distinctNames } from '#common/distinctNames.ts';
import { LATEST_BILLS } from '#common/estimates.ts';
import { withBillsToCome } from '#common/lateAccounts.ts';
import { addDays, monthStart } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { useLateAccounts, useSilentAccounts } from '../slice/useLateAccounts.ts';
import type { BriefAccount } from './BriefAccount.ts';

/**
 * The names of the accounts whose last bills of a time that is over are still on their way: nobody has to do anything for
 * them, unlike for those that `useMissingBills` names. `end`: the last day of that time.
 */
export function useBillsToCome(bills: readonly Pick<BriefAccount, 'id' | 'accountId' | 'name'>[], end: string) {
  const today = useToday();
  const late = useLateAccounts();
  const accounts = bills.map(({ id, accountId = id, name }) => ({ id: accountId, name }));
  const isPastMonth = end < monthStart(today);
  const isLate = isPastMonth
    ? accounts.some(({ id }) => (late?.get(id) ?? end) < end)
    : end < today && end >= addDays(today, -LATEST_BILLS);
  const silent = useSilentAccounts(isLate);
  if (!isLate || !silent) return [];
  const billed = isPastMonth ? withBillsToCome(late!, silent) : silent.behind;
  return [...distinctNames(accounts)].flatMap(([id, name]) => ((billed.get(id) ?? end) < end ? name : []));
}
