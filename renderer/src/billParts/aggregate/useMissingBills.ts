import { distinctNames } from '#common/distinctNames.ts';
import { isAwaited, LATEST_BILLS } from '#common/estimates.ts';
import { addDays, monthEnd } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { useStoppedAccounts } from '../slice/useLateAccounts.ts';
import type { BriefAccount } from './BriefAccount.ts';

/**
 * The names of the accounts whose bills a total lacks for longer than any are late, as where a sync has stopped. `bills`: what
 * it is made of, each month by itself where it has whole ones: a month that is lacking doesn't show in their sum. `end`: the
 * last day of all others.
 */
export function useMissingBills(bills: readonly BriefAccount[], end: string): string[] {
  const latest = addDays(useToday(), -LATEST_BILLS);
  const accounts = bills.map(bill => ({ ...bill, id: bill.accountId ?? bill.id }));
  const awaited = accounts.filter(isAwaited);
  const isOverdue = ({ timestamp = '' }: BriefAccount) => (timestamp.length === 7 ? monthEnd(timestamp) : end) < latest;
  const stopped = useStoppedAccounts(!awaited.every(isOverdue));
  const lacking = new Set(awaited.filter(bill => isOverdue(bill) || stopped?.has(bill.id)).map(({ id }) => id));
  const names = distinctNames(accounts);
  return Array.from(lacking, id => names.get(id) ?? id);
}
