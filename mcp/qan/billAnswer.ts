import type { ABill, PBill, UBill } from '#common/billRecords.ts';
import { today } from '#common/period.ts';
import { amountsOf, entriesEach, sumsOf } from './amounts.ts';

type Bill = ABill | PBill | UBill;

export interface BillLists<Of extends Bill> {
  /** Several periods' bills as one. */
  merge: (bills: readonly Of[], timestamp: string, granularity: Of['granularity']) => Of;
  /** What a bill is made of: its largest entries, up to `count` of each kind. */
  list: (bill: Of, count: number, amounts: typeof sumsOf) => object;
}

/** The running period is marked: half a month is no fall in costs. */
export const partialMark = (...periods: readonly { timestamp: string }[]): { partial?: true } =>
  periods.some(({ timestamp }) => today().startsWith(timestamp)) ? { partial: true } : {};

/**
 * An entry for each period, and their sum, since a model that adds up by itself makes mistakes. `top`: the most entries
 * of a list.
 */
export function answerOf<Of extends Bill>(bills: readonly Of[], top: number, { merge, list }: BillLists<Of>) {
  // Most bills have two lists.
  const count = entriesEach(top, bills.length * 2);
  const entries = bills.map(bill => ({
    period: bill.timestamp,
    currency: bill.currency,
    ...(bill.noData ? { noData: true } : {}),
    ...partialMark(bill),
    ...amountsOf(bill),
    ...list(bill, count, amountsOf),
  }));
  if (bills.length < 2) return { bills: entries };
  const whole = merge(bills, '', 'daily');
  const total = {
    currency: whole.currency,
    ...partialMark(...bills),
    ...sumsOf(whole),
    ...list(whole, top, sumsOf),
  };
  return { total, bills: entries };
}
