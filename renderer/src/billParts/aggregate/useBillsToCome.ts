import { distinctNames } from '#common/distinctNames.ts';
import { withBillsToCome } from '#common/lateAccounts.ts';
import { monthStart } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { useLateAccounts, useSilentAccounts } from '../slice/useLateAccounts.ts';
import type { BriefAccount } from './BriefAccount.ts';

/**
 * The names of the accounts whose last bills of a time before this month are still on their way: nobody has to do anything
 * for them, unlike for those that `useMissingBills` names. `end`: the last day of that time.
 */
export function useBillsToCome(bills: readonly Pick<BriefAccount, 'id' | 'accountId' | 'name'>[], end: string) {
  const isOver = end < monthStart(useToday());
  const late = useLateAccounts();
  const accounts = bills.map(({ id, accountId = id, name }) => ({ id: accountId, name }));
  const isLate = isOver && accounts.some(({ id }) => (late?.get(id) ?? end) < end);
  const silent = useSilentAccounts(isLate);
  if (!isLate || !late || !silent) return [];
  const billed = withBillsToCome(late, silent);
  return [...distinctNames(accounts)].flatMap(([id, name]) => ((billed.get(id) ?? end) < end ? name : []));
}
