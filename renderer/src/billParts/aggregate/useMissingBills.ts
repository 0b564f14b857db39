import { distinctNames } from '#common/distinctNames.ts';
import { expectsMore, isAwaited, LATEST_BILLS } from '#common/estimates.ts';
import { addDays, monthBefore, monthEnd, monthStart } from '#common/period.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useToday } from '#page/components/useToday.ts';
import { useSilentAccounts } from '../slice/useLateAccounts.ts';
import type { BriefAccount, BriefDay } from './BriefAccount.ts';
import { useSharedSilence } from './useSharedSilence.ts';

/**
 * The names of the accounts whose bills a total lacks for longer than any are late, as where a sync has stopped, or for good,
 * since their month was locked before. `bills`: what it is made of, each month by itself where it has whole ones: a month that
 * is lacking doesn't show in their sum. `end`: the last day of all others. Where a single month stands beside the one before,
 * a name has both if that lacks them, too. `days`: what is known of each. `isCompared`: names also those that only the month
 * before lacks.
 */
export function useMissingBills(
  bills: readonly BriefAccount[],
  end: string,
  days?: readonly BriefDay[],
  isCompared = false,
): string[] {
  const names = distinctNames(bills.map(({ id, accountId = id, name }) => ({ id: accountId, name })));
  const isOneMonth = bills.every(({ timestamp }) => timestamp === bills[0]!.timestamp);
  const before = isCompared && isOneMonth ? bills.filter(isCutBefore).map(monthBeforeIt) : [];
  const all = [...useLackingBills(bills, end, days), ...before];
  const lacking = Map.groupBy(all, ({ id, accountId = id }) => accountId);
  return Array.from(lacking, ([id, own]) => {
    const name = names.get(id) ?? id;
    const months = lackingMonths(own);
    return isOneMonth && months !== (bills[0]!.timestamp ?? '') ? `${name} (${months})` : name;
  });
}

/** Until a month has costs, the one before may get more of them. */
const isCutBefore = ({ isPreviousCut, payment, invoice }: BriefAccount) =>
  isPreviousCut && !!(payment.curr?.total || invoice.curr?.total);

const monthBeforeIt = (bill: BriefAccount): BriefAccount => ({
  ...bill,
  timestamp: monthBefore(bill.timestamp!),
  isPreviousCut: false,
});

/** The months of bills that are lacking, with the one before the first if that is cut as well. */
export function lackingMonths(bills: readonly BriefAccount[]): string {
  const months = bills.flatMap(({ timestamp = '', isPreviousCut }) =>
    isPreviousCut ? [monthBefore(timestamp), timestamp] : timestamp,
  );
  return [...new Set(months)].join(', ');
}

/** Whether an awaited bill has more to it. A month without one may also be one after the account was closed. */
export const isExpected = (bill: BriefAccount): boolean => expectsMore(bill) || providerHas('unsynced', bill.type);

/** The bills themselves, each with its account's id. */
export function useLackingBills(
  bills: readonly BriefAccount[],
  end: string,
  days: readonly BriefDay[] = [],
): BriefAccount[] {
  const { isShared } = useGrant();
  const today = useToday();
  const latest = addDays(today, -LATEST_BILLS);
  const accounts = bills.map(bill => ({ ...bill, id: bill.accountId ?? bill.id }));
  // The engine also says what the next month will cost: that isn't lacking yet.
  const awaited = accounts.filter(bill => isAwaited(bill) && (bill.timestamp ?? '') <= today);
  const isOverdue = ({ timestamp = '', isCutByLock }: BriefAccount) =>
    (timestamp.length === 7 ? monthEnd(timestamp) : end) < (isCutByLock ? monthStart(today) : latest);
  const silent = useSilentAccounts(!awaited.every(bill => isOverdue(bill) && isExpected(bill)));
  const shared = useSharedSilence(days, end);
  // Of an account that is shared as a part of an organisation alone nothing tells whether it was.
  const goesOn = (id: string) => silent !== null && !silent.closed.has(id) && (!isShared || silent.known.has(id));
  const isLacking = (bill: BriefAccount) =>
    isOverdue(bill) ? isExpected(bill) || goesOn(bill.id) : silent?.stopped.has(bill.id) || shared.stopped.has(bill.id);
  return awaited.filter(isLacking);
}
