import { distinctNames } from '#common/distinctNames.ts';
import { LATEST_BILLS } from '#common/estimates.ts';
import { awaitsEntry, withBillsToCome } from '#common/lateAccounts.ts';
import { addDays, monthEnd, monthStart } from '#common/period.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useToday } from '#page/components/useToday.ts';
import { useKnownLateAccounts, useSilentAccounts, useUnenteredAccounts } from '../slice/useLateAccounts.ts';
import type { BriefAccount, BriefDay } from './BriefAccount.ts';
import { useSharedSilence } from './useSharedSilence.ts';

/**
 * The names of the accounts whose last bills of a time that is over are still on their way: they will come by themselves,
 * unlike those that `useMissingBills` names, or with the invoice that somebody enters. `bills`: each month by itself where the time
 * has whole ones, since one that nobody has entered doesn't show in their sum. `end`: the last day of that time. `days`: what is
 * known of each.
 */
export function useBillsToCome(
  bills: readonly (Pick<BriefAccount, 'id' | 'name'> & Partial<BriefAccount>)[],
  end: string,
  days: readonly BriefDay[] = [],
) {
  const { isShared } = useGrant();
  const today = useToday();
  const late = useKnownLateAccounts();
  const accounts = bills.map(({ id, accountId = id, name }) => ({ id: accountId, name }));
  // Of several months the last one tells.
  const isLocked = new Map(bills.map(({ id, accountId = id, isCutByLock }) => [accountId, isCutByLock]));
  const isPastMonth = end < monthStart(today);
  const isRecent = end >= addDays(today, -LATEST_BILLS);
  const isLate = isPastMonth ? accounts.some(({ id }) => (late?.get(id) ?? end) < end) : end < today && isRecent;
  const silent = useSilentAccounts(isLate);
  // An invoice is for a whole month, and belongs to none of its days. A span's bill stands at its first one.
  const isWhole = end === monthEnd(end) && bills.some(({ timestamp = '' }) => timestamp <= monthStart(end));
  const isInvoiced = isPastMonth && isRecent && isWhole;
  const unentered = useUnenteredAccounts(isInvoiced);
  const ofLastMonth = bills.filter(({ timestamp }) => timestamp === end.slice(0, 7));
  const idsOf = (list: typeof bills) => new Set(list.map(({ id, accountId = id }) => accountId));
  // Of accounts that are shared as a part of an organisation only its own bills tell.
  const own = idsOf(isShared ? ofLastMonth.filter(awaitsEntry) : []);
  // Who bore an account until the month before alone gets none of its bills.
  const isBorne = ({ noData, payment }: (typeof bills)[number]) => noData !== false || !!payment?.curr?.total;
  const left = idsOf(ofLastMonth).difference(idsOf(ofLastMonth.filter(isBorne)));
  const billed = isLate && silent ? (isPastMonth ? withBillsToCome(late!, silent) : silent.behind) : undefined;
  const { behind } = useSharedSilence(days, end);
  return [...distinctNames(accounts)].flatMap(([id, name]) =>
    !isLocked.get(id) &&
    !left.has(id) &&
    ((isInvoiced && (unentered?.has(id) || own.has(id))) ||
      (billed?.get(id) ?? end) < end ||
      (end < today && behind.has(id)))
      ? name
      : [],
  );
}
