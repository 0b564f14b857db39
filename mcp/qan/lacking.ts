import type { ABill, Metric, PBill, TimePeriod, UBill, VTagMoney } from '#common/billRecords.ts';
import { expectsMore, isAwaited, isUnestimated, LATEST_BILLS, supportsDailyCostData } from '#common/estimates.ts';
import { firstBilled, followsPart } from '#common/hadBill.ts';
import { withdrawnFrom } from '#common/mergeBills.ts';
import { addDays, monthBefore, monthEnd, today } from '#common/period.ts';
import { bucketsOf, segments } from '#common/segments.ts';
import { amountsAlone, amountsOf, cents, type Money } from './amounts.ts';
import { daysOf } from './dataTool.ts';

export type Bill = ABill | PBill | UBill;

/** A month or day of an answer: its bill, or as much as is known of it. */
type Period = Pick<Bill, 'timestamp'> & Partial<Bill>;

interface Marks {
  noData?: true;
  lacksBillsOf?: string[];
  partial?: true;
  expectedPaymentLacks?: string[];
}

/**
 * What the periods of an answer lack: without a word their costs would seem to have fallen. `isLate`: whether a month or
 * day that is over lacks bills, also where the engine expects nothing of it.
 */
export function lackingIn(
  { start, end }: TimePeriod,
  periods: readonly Period[],
  isLate: (timestamp: string) => boolean,
  stopped: ReadonlySet<string> = new Set(),
) {
  const known = new Map(periods.map(period => [period.timestamp, period]));
  const billed = new Set(periods.filter(({ noData }) => !noData).map(({ timestamp }) => timestamp.slice(0, 7)));
  const months = segments(start, end).flatMap(({ granularity, ...span }) =>
    granularity === 'monthly' ? bucketsOf(span, granularity) : [],
  );
  const withoutBills = months.filter(month => !isOpen(month) && !billed.has(month));
  const withoutEstimate = months.filter(month => month > today().slice(0, 7) && !isEstimated(known.get(month)));
  const isPartial = (period: Period) => isOpen(period.timestamp) || isLate(period.timestamp) || getsMore(period);
  const partialMark = (isMarked: boolean): Marks => (isMarked ? { partial: true } : {});
  const marksOfSum: Marks = {
    ...(periods.every(({ noData }) => noData) ? { noData: true } : {}),
    ...partialMark(periods.some(isPartial)),
    ...lacking(
      periods.flatMap(period => [...missingIn(period, stopped), ...skippedIn(period)]),
      periods,
    ),
  };
  return {
    /** The whole months that are over and have no bills, or to come and have no estimate: no sum is that of all of them. */
    gaps: {
      ...(withoutBills.length > 0 && { withoutBills }),
      ...(withoutEstimate.length > 0 && { withoutEstimate }),
    },
    marksOf: (period: Period): Marks => ({
      ...(period.noData ? { noData: true } : unbilledIn(period, stopped)),
      ...partialMark(isPartial(period)),
      ...unestimatedIn(period),
    }),
    marksOfSum,
    /**
     * Tells what was paid in the period before, too, unless that lacks bills. `hadBill`: whether it had any, as far as this
     * one tells; if it is in the answer itself, that does.
     */
    amountsIn: (period: Period, hadBill: boolean) => {
      const { timestamp } = period;
      const isMonth = timestamp.length === 7;
      const before = isMonth ? monthBefore(timestamp) : addDays(timestamp, -1);
      // The day before one that awaits bills may await them, too.
      const earlier = known.get(before) ?? { timestamp: before, noData: !hadBill || (!isMonth && isPartial(period)) };
      const isWhole = !earlier.noData && !isPartial(earlier) && !withoutBills.includes(before.slice(0, 7));
      const told = isWhole ? amountsOf : amountsAlone;
      const amounts = (money: Money) => told(period.noData ? { ...money, noData: true } : money);
      return isMonth && isOpen(timestamp)
        ? (money: Money) => ({ ...amounts(money), ...expectedIn(money, period) })
        : amounts;
    },
  };
}

/**
 * By month or day, the accounts whose bills begin within a period, after those of others or after its first day: what they cost until
 * its end would pass for all that they cost in it, also in an average, and the next one for a rise. `bills`: those of the period, of
 * the months of its days, and of the time before it, as far as they are known.
 */
export function begunWithin(
  bills: readonly Period[],
  { start }: Pick<TimePeriod, 'start'>,
): { billedOnlySince?: Record<string, string[]> } {
  const isMonth = ({ timestamp }: Period) => timestamp.length === 7;
  // The days of an organisation leave out accounts that cost nothing, so that they can't tell.
  const accountsOf = (bill: Period) =>
    'name' in bill ? [bill as ABill] : isMonth(bill) || 'vIzoze' in bill ? accountsIn(bill) : [];
  // A cost centre has an account's bills since it bears a part of them, whenever the account's own began.
  const isOfPart = (bill: Period) => 'fullName' in bill && bill.fullName !== '/';
  const firstDay = daysOf(start, start).start;
  const hasDayBefore = bills.some(bill => !isMonth(bill) && bill.timestamp < firstDay && !bill.noData);
  const within = bills.filter(bill => !isMonth(bill) || bill.timestamp >= start.slice(0, 7));
  const firstMonth = within.find(bill => isMonth(bill) && accountsOf(bill).length > 0);
  const known = new Set<string>();
  const since: Record<string, string[]> = {};
  for (const bill of within) {
    for (const account of accountsOf(bill)) {
      const isLater = isMonth(bill)
        ? bill !== firstMonth && !isOfPart(bill)
        : (hasDayBefore || bill.timestamp > firstDay) && !account.noData;
      const first = account.billedSince ?? (isLater ? bill.timestamp : '');
      if (first >= start && !known.has(account.id)) (since[first] ??= []).push(nameOf(account));
      known.add(account.id);
    }
  }
  return Object.keys(since).length > 0 ? { billedOnlySince: since } : {};
}

/**
 * Also where that is paid already, as rent is: in a running month it would seem to be a part. Of parts without an estimate, a sum
 * takes what is paid for one: `whole` tells whether there is any.
 */
function expectedIn(money: VTagMoney, whole: Period): { expectedPayment?: number; expectedInvoice?: number } {
  const estimateOf = (metric: Metric) => (cents(whole[metric]?.est) ? cents(money[metric]?.est) : 0);
  const [expected, billed] = [estimateOf('payment'), estimateOf('invoice')];
  return {
    ...(expected ? { expectedPayment: expected } : {}),
    ...(billed && billed !== expected ? { expectedInvoice: billed } : {}),
  };
}

const isEstimated = (bill?: Period) => cents(bill?.payment?.est) !== 0 || cents(bill?.invoice?.est) !== 0;

const isOpen = (timestamp: string) => timestamp >= today().slice(0, timestamp.length);

/** Of a month that is over the engine still expects more then, and of a day that of an account which has none yet. */
function getsMore(bill: Period): boolean {
  if (bill.timestamp.length === 7) return expectsMore(bill);
  return [bill, ...accountsIn(bill)].some(part => part.noData && expectsMore(part));
}

/** The accounts whose bills of a period should have come long ago, or never will: what they cost would pass for little, or nothing. */
function missingIn(bill: Period, stopped: ReadonlySet<string>): Account[] {
  if (bill.timestamp > today()) return [];
  const end = bill.timestamp.length === 7 ? monthEnd(bill.timestamp) : bill.timestamp;
  const isLongOver = end < addDays(today(), -LATEST_BILLS);
  const isMissing = ({ id, isCutByLock }: Account) =>
    isLongOver || stopped.has(id) || (isCutByLock && !isOpen(bill.timestamp));
  return accountsIn(bill).filter(account => expectsMore(account) && isMissing(account));
}

/** Those without a bill of a month that is over, though they had one before it: mostly nobody has entered it yet. */
const skippedIn = (bill: Period): Account[] =>
  bill.timestamp.length === 7 && !isOpen(bill.timestamp) && !bill.noData
    ? accountsIn(bill).filter(account => account.noData && isAwaited(account))
    : [];

/** The missing ones, and those that have no bill of a period though others have. No day has those of accounts billed by the month. */
function unbilledIn(bill: Period, stopped: ReadonlySet<string>): Marks {
  const isExpected = (type: string) => bill.timestamp.length === 7 || supportsDailyCostData(type);
  const without = accountsIn(bill).filter(({ noData, type }) => noData && isExpected(type));
  return lacking([...without, ...missingIn(bill, stopped)], [bill]);
}

/** Of what colleagues no longer share the bills themselves tell. */
function lacking(accounts: readonly Account[], bills: readonly Partial<UBill>[]): Marks {
  const withdrawn = withdrawnFrom(bills);
  const others = accounts.filter(({ name }) => !withdrawn.includes(name));
  const names = [...new Set([...others.map(nameOf), ...withdrawn])];
  return names.length > 0 ? { lacksBillsOf: names } : {};
}

/** The accounts without which a month's costs are estimated, as where nobody has entered their bill yet. */
function unestimatedIn(bill: Period): Marks {
  if (bill.timestamp.length > 7 || !isOpen(bill.timestamp) || !isEstimated(bill)) return {};
  const isUnknown = (account: Account) => isUnestimated(account, 'payment') && isUnestimated(account, 'invoice');
  const unknown = accountsIn(bill).filter(isUnknown);
  return unknown.length > 0 ? { expectedPaymentLacks: [...new Set(unknown.map(nameOf))] } : {};
}

/**
 * The accounts that are billed now and of which none of these earlier bills has anything: beside a later time what they cost
 * would pass for a rise. `free`: those that cost nothing then.
 */
export function begunSince(
  bills: readonly Bill[],
  latest: readonly Bill[],
  free: ReadonlySet<string> = new Set(),
): { lacksBillsOf?: string[] } {
  if (bills.every(({ noData }) => noData)) return {};
  const known = new Set(bills.flatMap(accountsIn).map(({ id }) => id)).union(free);
  const hasMonths = bills.some(({ timestamp }) => timestamp.length === 7);
  const since = latest
    .flatMap(accountsIn)
    .filter(({ id, type, noData }) => !noData && !known.has(id) && (hasMonths || supportsDailyCostData(type)));
  return since.length > 0 ? { lacksBillsOf: [...new Set(since.map(nameOf))] } : {};
}

/** The ids of the accounts of which the month before a bill had none. */
export const firstBilledIn = (bill: Partial<Bill>): ReadonlySet<string> =>
  bill.timestamp?.length === 7 ? firstBilled(accountsIn(bill), ({ id }) => id) : new Set();

/** Without a word they would seem to have cost nothing then, or little. */
export function unbilledBefore(bill: Partial<Bill>): { previousPaymentLacks?: string[] } {
  // Of a single account the amounts tell whether there was any bill.
  if ('name' in bill) {
    return followsPart(bill) ? { previousPaymentLacks: [nameOf(bill as ABill)] } : {};
  }
  const first = firstBilledIn(bill);
  // On the first of a month, or since its sync stopped, nothing is billed, but expected.
  const isAwaitedAfterPart = (account: Account) =>
    followsPart(account) && bill.timestamp?.length === 7 && expectsMore(account);
  const accounts = accountsIn(bill).filter(account => first.has(account.id) || isAwaitedAfterPart(account));
  return accounts.length > 0 ? { previousPaymentLacks: [...new Set(accounts.map(nameOf))] } : {};
}

/** Whose bills a month that is over will still get: "partial" names nobody. */
export function billsToCome(
  bills: readonly Bill[],
  { month, toCome }: { month: string; toCome: ReadonlyMap<string, string> },
): { billsToCome?: string[] } {
  const accounts = bills.filter(({ timestamp }) => timestamp === month).flatMap(accountsIn);
  const names = accounts.filter(({ id }) => toCome.has(id)).map(nameOf);
  return names.length > 0 ? { billsToCome: [...new Set(names)] } : {};
}

type Account = Pick<
  ABill,
  | 'id'
  | 'name'
  | 'type'
  | 'noData'
  | 'payment'
  | 'invoice'
  | 'isCutByLock'
  | 'isPreviousCut'
  | 'billedSince'
  | 'isPreviousBegun'
>;

const nameOf = ({ id, name }: Account) => `${name} (${id})`;

/** The accounts' bills of which one is made. */
export function accountsIn(bill: Partial<Bill>): Account[] {
  if ('vIzoze' in bill) return bill.vIzoze ?? [];
  const allocated = ('billByAccount' in bill && bill.billByAccount) || [];
  return allocated.map(({ accountId: id, accountName: name, accountType: type, ...rest }) => ({
    ...rest,
    id,
    name,
    type,
  }));
}
