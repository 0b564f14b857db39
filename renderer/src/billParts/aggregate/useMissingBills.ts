import { distinctNames } from '#common/distinctNames.ts';
import { expectsMore, isAwaited, LATEST_BILLS } from '#common/estimates.ts';
import { addDays, monthEnd } from '#common/period.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { useToday } from '#page/components/useToday.ts';
import { useSilentAccounts } from '../slice/useLateAccounts.ts';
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
  // A month without a bill may also be one after the account was closed.
  const isExpected = (bill: BriefAccount) => expectsMore(bill) || providerHas('unsynced', bill.type);
  const silent = useSilentAccounts(!awaited.every(bill => isOverdue(bill) && isExpected(bill)));
  const isLacking = (bill: BriefAccount) =>
    isOverdue(bill)
      ? isExpected(bill) || (silent !== null && !silent.closed.has(bill.id))
      : silent?.stopped.has(bill.id);
  const lacking = new Set(awaited.filter(isLacking).map(({ id }) => id));
  const names = distinctNames(accounts);
  return Array.from(lacking, id => names.get(id) ?? id);
}
