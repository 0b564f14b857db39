import type { ABill } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';

export interface BalanceState {
  status: 'arrears' | 'low' | 'sufficient';
  /** What is left after the payment still expected; negative: what is missing. */
  left: number;
}

/** Whether a prepaid balance covers what is still to be paid of a bill. */
export function balanceState({ payment, arrears }: Pick<ABill, 'payment' | 'arrears'>, balance: number): BalanceState {
  const paid = payment.curr.total;
  const remaining = Math.max(0, (payment.est?.total ?? paid) - paid);
  const left = balance - remaining;
  if (balance < 0 || arrears?.total > EPSILON) return { status: 'arrears', left };
  return { status: remaining > EPSILON && left < 0 ? 'low' : 'sufficient', left };
}
