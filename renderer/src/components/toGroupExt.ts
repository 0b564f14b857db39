import type { BillGroup } from '#common/billRecords.ts';

export interface BillGroupExt extends BillGroup {
  /** Current less previous payment, to the cent. */
  change: number;
  /** The change as a share of the previous payment. */
  changeRate: number;
}

const SMALLEST_BASE = 0.005;
const cents = (amount: number) => Math.round(amount * 100);

export function toGroupExt(group: BillGroup): BillGroupExt {
  const { curr, prev } = group.payment;
  // Adding 0 turns a negative zero, which would be written "-0.00", into a plain one.
  const change = (cents(curr.total) - cents(prev.total)) / 100 + 0;
  const base = Math.abs(prev.total);
  return { ...group, change, changeRate: base > SMALLEST_BASE ? change / base : 0 };
}
