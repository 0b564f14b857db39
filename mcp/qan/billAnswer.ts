import type { ABill, PBill, UBill } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import { today } from '#common/period.ts';
import { readNumber } from '#common/readNumber.ts';
import { amountsOf, entriesEach, sumsOf } from './amounts.ts';

type Bill = ABill | PBill | UBill;

export interface BillLists<Of extends Bill> {
  /** Several periods' bills as one. */
  merge: (bills: readonly Of[], timestamp: string, granularity: Of['granularity']) => Of;
  /** Whether a month that is over lacks bills, also where the engine expects nothing of it. */
  isLate: (month: string) => boolean;
  /** What a bill is made of: its largest entries, up to `count` of each kind. */
  list: (bill: Of, count: number, amounts: typeof sumsOf) => object;
}

type Period = Pick<Bill, 'timestamp'> & Partial<Bill>;

/**
 * A period that will get more bills is marked: half a month is no fall in costs. Of a month that is over the engine still
 * expects more then, and of a day that of an account which has none yet.
 */
export const partialMark = (...periods: readonly Period[]): { partial?: true } =>
  periods.some(bill => today().startsWith(bill.timestamp) || isAwaited(bill)) ? { partial: true } : {};

function isAwaited(bill: Period): boolean {
  if (bill.timestamp.length === 7) return expectsMore(bill);
  const accounts = ('vIzoze' in bill && bill.vIzoze) || ('billByAccount' in bill && bill.billByAccount) || [];
  return [bill, ...accounts].some(part => part.noData && expectsMore(part));
}

const expectsMore = ({ payment }: Partial<Bill>) =>
  payment !== undefined && (readNumber(payment.est?.total) ?? 0) - (readNumber(payment.curr?.total) ?? 0) >= EPSILON;

/**
 * An entry for each period, and their sum, since a model that adds up by itself makes mistakes. `top`: the most entries
 * of a list.
 */
export function answerOf<Of extends Bill>(bills: readonly Of[], top: number, { merge, isLate, list }: BillLists<Of>) {
  const mark = (...periods: readonly Of[]) =>
    periods.some(({ timestamp }) => isLate(timestamp)) ? { partial: true } : partialMark(...periods);
  // Most bills have two lists.
  const count = entriesEach(top, bills.length * 2);
  const entries = bills.map(bill => ({
    period: bill.timestamp,
    currency: bill.currency,
    ...(bill.noData ? { noData: true } : {}),
    ...mark(bill),
    ...amountsOf(bill),
    ...list(bill, count, amountsOf),
  }));
  if (bills.length < 2) return { bills: entries };
  const whole = merge(bills, '', 'daily');
  const total = {
    currency: whole.currency,
    ...mark(...bills),
    ...sumsOf(whole),
    ...list(whole, top, sumsOf),
  };
  return { total, bills: entries };
}
