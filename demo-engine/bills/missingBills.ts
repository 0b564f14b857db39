import type { ABill, TimePeriod, UBill } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { expectsMore, isAwaited, LATEST_BILLS } from '#common/estimates.ts';
import { providerHas } from '#common/providerFeatures.ts';
import type { Queries } from '../database.ts';
import { addDays, lastDayOf } from '../days.ts';
import { findRecord } from '../records.ts';
import { daysOf } from './anomalies.ts';
import { knownUntil, postedOf } from './breakdown.ts';

type Source = { database: Queries; today: string };
type OfAccount = Pick<
  ABill,
  'id' | 'name' | 'timestamp' | 'granularity' | 'noData' | 'isUnentered' | 'payment' | 'invoice'
>;

/** The parts of an organisation's bills, which name themselves what is no longer shared. */
export const billsByAccount = (bills: readonly UBill[]): OfAccount[] =>
  bills.flatMap(({ timestamp, granularity, billByAccount, withdrawnAccounts }) =>
    (billByAccount ?? [])
      .filter(({ accountName, noData }) => !noData || !withdrawnAccounts?.includes(accountName))
      .map(({ accountId: id, accountName: name, noData, isUnentered, payment, invoice }) => ({
        id,
        name,
        timestamp,
        granularity,
        payment,
        invoice,
        ...(noData && { noData }),
        ...(isUnentered && { isUnentered }),
      })),
  );

/**
 * Accounts with the time of which a total lacks their bills, since their sync stopped or nobody has entered them. Who gets a
 * message or a file sees no calendar with a gap in it.
 */
export const missingBills = async (
  source: Source,
  period: TimePeriod,
  bills: readonly OfAccount[],
): Promise<string[]> => (bills.every(({ noData }) => noData) ? [] : lackingBills(source, period, bills));

/** The same of those that are later than bills ever are: the others are on their way. */
export const overdueBills = (source: Source, period: TimePeriod, bills: readonly OfAccount[]): Promise<string[]> =>
  lackingBills(source, period, bills, { isPatient: true });

/** The same of a part of the total: where all of it is missing, others may still be there. */
export async function lackingBills(
  { database, today }: Source,
  period: TimePeriod,
  bills: readonly OfAccount[],
  { isPatient = false } = {},
): Promise<string[]> {
  const { start: first, end: last } = daysOf(period);
  const isOver = last < today;
  const latest = addDays(today, -LATEST_BILLS);
  const dueOf = (type: string) => {
    if (!isPatient) return isOver ? last : latest;
    // Who brings bills does so when a month is over.
    const due = providerHas('unsynced', type) ? addDays(`${latest.slice(0, 7)}-01`, -1) : latest;
    return due < last ? due : last;
  };
  const missing = Array.from(distinctNames(bills), async ([id, name]) => {
    const account = await findRecord(database, 'account', id);
    const posted = account && (await postedOf(database, account.number, today));
    if (!posted) return [];
    const { since, until } = posted;
    const due = dueOf(account.data.type);
    const own = bills.filter(bill => bill.id === id && (!isPatient || isAwaited(bill)));
    // Some bill whole months alone: of the month of such a day the total has nothing.
    const lacksDays = !isPatient && providerHas('monthlyOnly', account.data.type);
    const months = own
      .filter(bill => bill.noData && (bill.granularity === 'monthly' || lacksDays))
      .map(({ timestamp }) => timestamp.slice(0, 7))
      .filter(month => month >= since.slice(0, 7) && month <= until.slice(0, 7))
      .filter(month => !isPatient || lastDayOf(month) <= due);
    // Nothing more comes from an account that was closed before its sync was switched off.
    const isLate = until < due && own.some(expectsMore);
    const spanOf = (known: string, end: string) => {
      const open = addDays(known, 1);
      return [...new Set([open > first ? open : first, end < last ? end : last])].join(' – ');
    };
    const cut = own.flatMap(({ timestamp }) => {
      const month = timestamp.slice(0, 7);
      const known = knownUntil(month, account, posted);
      const isDue = !isPatient || lastDayOf(month) <= due;
      return isDue && known < until && known < last ? spanOf(known, lastDayOf(month)) : [];
    });
    // A locked month has no bills that came later.
    const locked = own
      .filter(bill => bill.granularity === 'monthly' && !bill.noData && expectsMore(bill))
      .map(({ timestamp }) => timestamp)
      .filter(month => lastDayOf(month) <= knownUntil(month, account, posted));
    const times = new Set([...months, ...cut, ...locked, ...(isLate ? [spanOf(until, isOver ? last : today)] : [])]);
    return Array.from(times, time => `${name} (${time})`);
  });
  return (await Promise.all(missing)).flat();
}

/**
 * Accounts whose bills begin only within a period, each with that day: they would pass for what all of it cost. Those of which
 * the total has nothing are no part of that.
 */
export async function begunWithin(
  { database, today }: Source,
  period: TimePeriod,
  bills: readonly Pick<OfAccount, 'id' | 'name' | 'noData'>[],
): Promise<string[]> {
  const { start, end } = daysOf(period);
  const billed = new Set(bills.flatMap(({ id, noData }) => (noData ? [] : id)));
  const begun = Array.from(distinctNames(bills), async ([id, name]) => {
    const account = billed.has(id) && (await findRecord(database, 'account', id));
    const posted = account && (await postedOf(database, account.number, today));
    if (!posted) return [];
    // Some bill whole months alone, whatever day stands on the bill.
    const since = providerHas('monthlyOnly', account.data.type) ? posted.since.slice(0, 7) : posted.since;
    return since > start && since <= end ? `${name} (${since})` : [];
  });
  return (await Promise.all(begun)).flat();
}
