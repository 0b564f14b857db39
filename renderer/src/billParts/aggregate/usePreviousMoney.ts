import { useMemo } from 'react';
import type { BillMoney, List, TimePeriod, UBillAccount } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { sumMoney } from '#common/mergeBills.ts';
import { isWholeMonths, previousOf } from '#common/period.ts';
import { bucketsOf, segments } from '#common/segments.ts';
import type { SpanDisplay } from '#page/api/billSpans.ts';
import { useAccountTotals } from '#page/api/useAccountTotals.ts';
import { useRead } from '#page/api/useRead.ts';
import { billedPeriod } from '../address/billedPeriod.ts';
import type { ExplorerPeriod } from '../address/explorerPeriod.ts';
import type { BriefAccount } from './BriefAccount.ts';
import { useLackingBills } from './useMissingBills.ts';

/** Of accounts that are billed by the month nothing else of a span is known. */
const wholeMonthsIn = ({ start, end }: TimePeriod) =>
  segments(start, end).flatMap(({ granularity, ...span }) =>
    granularity === 'monthly' ? bucketsOf(span, granularity) : [],
  ).length;

type EarlierBill = Partial<BillMoney> & {
  timestamp: string;
  /** The days that a partial month's bill is made of. */
  span?: TimePeriod;
  noData?: boolean;
  vIzoze?: List<BriefAccount & { span?: TimePeriod }>;
  billByAccount?: List<UBillAccount>;
};

/** The accounts' bills of whole months. */
const monthlyBills = (bills: readonly EarlierBill[]): BriefAccount[] =>
  bills
    .filter(({ timestamp }) => timestamp.length === 7)
    .flatMap(({ timestamp, vIzoze, billByAccount }) => [
      ...(vIzoze ?? []).map(account => ({ ...account, timestamp })),
      ...(billByAccount ?? []).map(({ accountId: id, accountName: name, accountType: type, ...account }) => ({
        ...account,
        id,
        name,
        type,
        timestamp,
      })),
    ]);

/** By account its first day or month among bills in order of time: they have nothing of the time before its first costs. */
function firstBills(bills: readonly EarlierBill[]): Readonly<Record<string, string>> {
  const first: Record<string, string> = {};
  for (const { timestamp, span, vIzoze, billByAccount } of bills) {
    for (const account of vIzoze ?? []) first[account.id] ??= account.span?.start ?? timestamp;
    for (const { accountId } of billByAccount ?? []) first[accountId] ??= span?.start ?? timestamp;
  }
  return first;
}

/**
 * What was spent in the time right before a range. The bill of a single month or day has these amounts itself. In a
 * range each bill has those of the period before it, which mostly lies within the range, so here the time before the
 * range is read.
 */
export function usePreviousMoney(
  queryKey: readonly unknown[],
  period: ExplorerPeriod,
  list: (span: TimePeriod, display: SpanDisplay | undefined) => Promise<readonly EarlierBill[]>,
  enabled = true,
) {
  const { isHistory, pk } = period;
  const span = previousOf(pk);
  // A range without a whole month lacks the accounts that are billed by months alone, so the time before it does, too.
  const display = billedPeriod(period).granularity === 'daily' ? 'daily' : undefined;
  const read = useRead(
    {
      queryKey: ['previous-money', ...queryKey, span.start, span.end, display],
      queryFn: async () => {
        const bills = await list(span, display);
        // Where the first bills lie within this time, or some are lacking, their sum would pass for what all of it cost.
        const isWhole = bills.some(({ timestamp }) => timestamp <= span.start) && !bills.some(({ noData }) => noData);
        return {
          ...sumMoney(bills),
          noData: !isWhole,
          start: bills[0]?.span?.start ?? bills[0]?.timestamp ?? '',
          firstDay: span.start,
          end: span.end,
          months: monthlyBills(bills),
          firstBills: firstBills(bills),
          // Of days an organisation lists only the accounts that cost something.
          hasAccounts: bills.some(
            ({ vIzoze, billByAccount }) => vIzoze || (!display && isWholeMonths(span.start, span.end) && billByAccount),
          ),
        };
      },
    },
    enabled && isHistory,
  );
  const hasOtherMonths = display !== 'daily' && wholeMonthsIn(span) !== wholeMonthsIn(pk);
  const { data: money, error, refresh } = read;
  const data = useMemo(() => money && { ...money, hasOtherMonths }, [money, hasOtherMonths]);
  return isHistory ? { data, error, refresh } : undefined;
}

export type PreviousMoney = ReturnType<typeof usePreviousMoney>;

/**
 * The accounts of a range whose bills begin after the time before it does, each with its first month or day: what is known of that
 * time would pass for what all of them cost. Where nothing is known of it, those that begin after others within the range, whose
 * total would. `months`: the accounts' bills of each month of the range.
 */
export function begunSince(
  accounts: readonly BriefAccount[],
  months: readonly BriefAccount[],
  previous: PreviousMoney,
): string[] {
  if (!previous?.data?.hasAccounts) return [];
  const { noData, start, firstBills: before } = previous.data;
  const within = firstMonths(months);
  return noData
    ? begunAfter(months[0]?.timestamp, within, accounts)
    : begunAfter(start, { ...within, ...before }, accounts);
}

/**
 * The same where the time before doesn't tell: days of an organisation list only the accounts that cost something, and a cost centre
 * has those of which it bears a part, whenever their own bills began. So the bills of the user's own accounts must tell which are
 * new. `end`: the range's last day.
 */
export function useBegunBefore(
  accounts: readonly BriefAccount[],
  previous: PreviousMoney,
  end: string,
  currency: string,
  enabled: boolean,
): string[] {
  const { noData = true, hasAccounts, start, firstDay = '', firstBills: listed = {} } = previous?.data ?? {};
  const isUnlisted = (account: BriefAccount) => hasCost(account) && listed[account.accountId ?? account.id] !== start;
  const isDoubtful = enabled && !noData && !hasAccounts && accounts.some(isUnlisted);
  const isMonthly = isDoubtful && isWholeMonths(firstDay, end);
  const [begin, last] = isMonthly ? [firstDay.slice(0, 7), end.slice(0, 7)] : [firstDay, end];
  const frame = { granularity: isMonthly ? 'monthly' : 'daily', timePeriod: { start: begin, end: last } } as const;
  const { data } = useAccountTotals(frame, currency, isDoubtful);
  const first = firstBills((isDoubtful && data) || []);
  // Of what others share they know nothing.
  const own = accounts.filter(({ id, accountId = id }) => first[accountId]);
  return begunAfter(begin, first, own);
}

/** The accounts of which the bills begin after others' within a range, each with its first month. `months`: as above. */
export const begunWithin = (months: readonly BriefAccount[]): string[] =>
  begunAfter(months[0]?.timestamp, firstMonths(months), months.filter(hasCost));

function firstMonths(months: readonly BriefAccount[]): Readonly<Record<string, string>> {
  const first: Record<string, string> = {};
  for (const { id, accountId = id, timestamp = '' } of months) first[accountId] ??= timestamp;
  return first;
}

const hasCost = ({ payment, invoice }: BriefAccount) => !!(payment.curr?.total || invoice.curr?.total);

function begunAfter(
  begin: string | undefined,
  first: Readonly<Record<string, string>>,
  accounts: readonly BriefAccount[],
): string[] {
  const known = new Map(accounts.map(account => [account.accountId ?? account.id, account]));
  const names = distinctNames(Array.from(known, ([id, { name }]) => ({ id, name })));
  return Array.from(known).flatMap(([id, account]) => {
    if (first[id] === begin || !hasCost(account)) return [];
    return first[id] ? `${names.get(id)} (${first[id]})` : names.get(id)!;
  });
}

/**
 * The accounts of a range of whose bills the time before it lacks some, each with their months: by that the range would seem to
 * have cost more.
 */
export function useMissingBefore(accounts: readonly BriefAccount[], previous: PreviousMoney): string[] {
  const { noData = true, months = [], end = '' } = previous?.data ?? {};
  const billed = new Set(accounts.filter(hasCost).map(({ id, accountId = id }) => accountId));
  const before = noData ? [] : months.filter(({ id }) => billed.has(id));
  const names = distinctNames(before);
  const lacking = Map.groupBy(useLackingBills(before, end), ({ id }) => id);
  // An organisation may bear several parts of one.
  const monthsOf = (bills: readonly BriefAccount[]) => [...new Set(bills.map(({ timestamp }) => timestamp))].join(', ');
  return Array.from(lacking, ([id, bills]) => `${names.get(id)} (${monthsOf(bills)})`);
}
