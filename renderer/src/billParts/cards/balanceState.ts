import type { ABill } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';

export interface BalanceState {
  status: 'arrears' | 'low' | 'sufficient';
  /** What is left after the payment still expected; negative: what is missing. */
  left: number;
}

type Bill = Pick<ABill, 'payment' | 'invoice' | 'arrears'>;

/**
 * What a month still takes from the balance. An amount that somebody has entered stands for all of the month from its first day
 * on, while the provider goes on taking it day by day: then the invoice tells how much of the month is still to come.
 */
function remainingOf({ payment, invoice }: Bill): number {
  const paid = payment.curr.total;
  const expected = payment.est?.total ?? paid;
  const invoiced = invoice.est?.total ?? 0;
  const remaining =
    payment.curr.overridden && invoiced > EPSILON ? expected * (1 - invoice.curr.total / invoiced) : expected - paid;
  return Math.max(0, remaining);
}

/** Whether a prepaid balance covers what is still to be paid in a month. */
export function balanceState(bill: Bill, balance: number): BalanceState {
  const { arrears } = bill;
  const remaining = remainingOf(bill);
  const left = balance - remaining;
  if (balance < 0 || arrears?.total > EPSILON) return { status: 'arrears', left };
  return { status: remaining > EPSILON && left < 0 ? 'low' : 'sufficient', left };
}
