import { distinctNames } from '#common/distinctNames.ts';
import { isAwaited, LATEST_BILLS } from '#common/estimates.ts';
import { addDays, monthEnd } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { useStoppedAccounts } from '../slice/useLateAccounts.ts';
import type { BriefAccount } from './BriefAccount.ts';

const idOf = ({ accountId, id }: BriefAccount) => accountId ?? id;

/**
 * The names of the accounts whose bills a total lacks for longer than any are late, as where a sync has stopped. `end`: the last
 * day of their bills' period. `months`: their bills of each of its months, where it has several: one that is lacking
 * doesn't show in their sum.
 */
export function useMissingBills(
  accounts: readonly BriefAccount[],
  end: string,
  months: readonly BriefAccount[] = [],
): string[] {
  const latest = addDays(useToday(), -LATEST_BILLS);
  const own = accounts.map(account => ({ ...account, id: idOf(account) }));
  const awaited = own.filter(isAwaited).map(({ id }) => id);
  const overdue = months.filter(month => monthEnd(month.timestamp ?? end) < latest && isAwaited(month)).map(idOf);
  const isOver = end < latest;
  const stopped = useStoppedAccounts(!isOver && awaited.length > 0);
  const names = distinctNames(own);
  const lacking = new Set([...awaited.filter(id => isOver || stopped?.has(id)), ...overdue]);
  return Array.from(lacking, id => names.get(id) ?? id);
}
