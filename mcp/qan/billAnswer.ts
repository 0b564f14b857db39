import type { ABill, PBill, TimePeriod, UBill } from '#common/billRecords.ts';
import { backendRangeEstimate, supportsDailyCostData } from '#common/estimates.ts';
import { EPSILON } from '#common/money.ts';
import { addDays, monthBefore, today } from '#common/period.ts';
import { readNumber } from '#common/readNumber.ts';
import { spanTimestamps } from '#common/segments.ts';
import {
  amountsAlone,
  amountsOf,
  cents,
  dearest,
  entriesEach,
  largest,
  type Listed,
  listed,
  sumsOf,
} from './amounts.ts';
import { daysOf } from './dataTool.ts';

type Bill = ABill | PBill | UBill;

export interface BillLists<Of extends Bill> {
  /** Several periods' bills as one. */
  merge: (bills: readonly Of[], timestamp: string, granularity: Of['granularity']) => Of;
  /** Whether a month that is over lacks bills, also where the engine expects nothing of it. */
  isLate: (month: string) => boolean;
  /** What a bill is made of, in one or more ways. */
  lists: (bill: Of) => Record<string, readonly Listed[]>;
}

type Period = Pick<Bill, 'timestamp'> & Partial<Bill>;

/**
 * A period that will get more bills is marked: half a month is no fall in costs. Of a month that is over the engine still
 * expects more then, and of a day that of an account which has none yet.
 */
export const partialMark = (...periods: readonly Period[]): { partial?: true } =>
  periods.some(bill => isOpen(bill.timestamp) || isAwaited(bill)) ? { partial: true } : {};

const isOpen = (timestamp: string) => timestamp >= today().slice(0, timestamp.length);

function isAwaited(bill: Period): boolean {
  if (bill.timestamp.length === 7) return expectsMore(bill);
  return [bill, ...accountsIn(bill)].some(part => part.noData && expectsMore(part));
}

/** The bills of which one is made. */
function accountsIn(bill: Period): Pick<ABill, 'id' | 'name' | 'type' | 'noData' | 'payment'>[] {
  if ('vIzoze' in bill) return bill.vIzoze ?? [];
  const allocated = ('billByAccount' in bill && bill.billByAccount) || [];
  return allocated.map(({ accountId: id, accountName: name, accountType: type, ...rest }) => ({
    ...rest,
    id,
    name,
    type,
  }));
}

/** Whose costs a bill lacks: without a word they would seem to have fallen. No day has those of accounts billed by the month. */
function lackingIn(bill: Period): { lacksBillsOf?: string[] } {
  const isExpected = (type: string) => bill.timestamp.length === 7 || supportsDailyCostData(type);
  const lacking = bill.noData ? [] : accountsIn(bill).filter(({ noData, type }) => noData && isExpected(type));
  return lacking.length > 0 ? { lacksBillsOf: lacking.map(({ id, name }) => `${name} (${id})`) } : {};
}

const expectsMore = ({ payment }: Partial<Bill>) =>
  payment !== undefined && (readNumber(payment.est?.total) ?? 0) - (readNumber(payment.curr?.total) ?? 0) >= EPSILON;

/** The whole months asked for that are over and have no bills: the sum isn't that of all of them. */
export function gapsOf({ start, end }: TimePeriod, billed: readonly string[]): { withoutBills?: string[] } {
  const known = new Set(billed.map(timestamp => timestamp.slice(0, 7)));
  const months = spanTimestamps(start, end).filter(({ length }) => length === 7);
  const withoutBills = months.filter(month => !isOpen(month) && !known.has(month));
  return withoutBills.length > 0 ? { withoutBills } : {};
}

interface Asked {
  start: string;
  end: string;
  /** The most entries of a list. */
  top: number;
}

/** An entry for each period, and their sum, since a model that adds up by itself makes mistakes. */
export function answerOf<Of extends Bill>(
  bills: readonly Of[],
  { start, end, top }: Asked,
  { merge, isLate, lists }: BillLists<Of>,
) {
  const billed = bills.filter(({ noData }) => !noData).map(({ timestamp }) => timestamp);
  const gaps = gapsOf({ start, end }, billed);
  const mark = (...periods: readonly Period[]) =>
    periods.some(({ timestamp }) => isLate(timestamp)) ? { partial: true } : partialMark(...periods);
  const parts = bills.map(lists);
  // Most bills have two lists.
  const count = entriesEach(top, bills.length * 2);
  const chosen = Object.keys(parts[0] ?? {}).map(kind => {
    const each = parts.map(part => part[kind]!);
    return { kind, each, keys: dearest(each, count) };
  });
  const entries = bills.map((bill, index) => {
    const before = beforeOf(bill.timestamp);
    const { partial } = mark(bills.find(({ timestamp }) => timestamp === before) ?? { timestamp: before });
    const amounts = partial || gaps.withoutBills?.includes(before.slice(0, 7)) ? amountsAlone : amountsOf;
    return {
      period: bill.timestamp,
      currency: bill.currency,
      ...(bill.noData ? { noData: true } : {}),
      ...lackingIn(bill),
      ...mark(bill),
      ...amounts(bill),
      ...Object.fromEntries(chosen.map(({ kind, each, keys }) => [kind, listed(each[index]!, keys, amounts)])),
    };
  });
  if (bills.length < 2) return { ...gaps, bills: entries };
  const whole = merge(bills, '', 'daily');
  const [months, days] = [7, 10].map(length => bills.filter(({ timestamp }) => timestamp.length === length));
  const span = daysOf(start, end);
  const estimate = backendRangeEstimate(months!, days!, 'payment', span.start, span.end, today());
  const expected = estimate && cents(estimate);
  const total = {
    currency: whole.currency,
    ...mark(...bills),
    ...sumsOf(whole),
    ...(expected && expected !== cents(whole.payment.curr) ? { expectedPayment: expected } : {}),
    ...Object.fromEntries(Object.entries(lists(whole)).map(([kind, list]) => [kind, largest(list, top, sumsOf)])),
  };
  return { ...gaps, total, bills: entries };
}

/** The month or day before one. */
export const beforeOf = (timestamp: string): string =>
  timestamp.length === 7 ? monthBefore(timestamp) : addDays(timestamp, -1);
