import { distinctNames } from '#common/distinctNames.ts';
import { isAwaited, LATEST_BILLS } from '#common/estimates.ts';
import { addDays } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { useStoppedAccounts } from '../slice/useLateAccounts.ts';
import type { BriefAccount } from './BriefAccount.ts';

/**
 * The names of the accounts whose bills a total lacks for longer than any are late, as where a sync has stopped. `end`: the last
 * day of their bills' period.
 */
export function useMissingBills(accounts: readonly BriefAccount[], end: string): string[] {
  const own = accounts.map(account => ({ ...account, id: account.accountId ?? account.id }));
  const awaited = own.filter(isAwaited).map(({ id }) => id);
  const isOver = end < addDays(useToday(), -LATEST_BILLS);
  const stopped = useStoppedAccounts(!isOver && awaited.length > 0);
  const names = distinctNames(own);
  return Array.from(new Set(awaited.filter(id => isOver || stopped?.has(id))), id => names.get(id)!);
}
