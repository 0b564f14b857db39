import type { ABill, Metric, PBill } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';

export interface MonthFigures {
  total: number;
  onDemand: number;
  subscription: number;
  /** List price that wasn't invoiced, and coupons. Always of the invoice. */
  discounts: number;
}

export function monthFigures(bill: PBill, metric: Metric): MonthFigures {
  const accounts = bill.vIzoze ?? [];
  const sum = (valueOf: (account: ABill) => number) => accounts.reduce((total, account) => total + valueOf(account), 0);
  return {
    total: bill[metric]?.curr?.total ?? 0,
    onDemand: sum(account => account[metric]?.curr?.onDemand ?? 0),
    subscription: sum(account => account[metric]?.curr?.subscription ?? 0),
    discounts: sum(discountsOf),
  };
}

/** What one account adds to its price or invoice takes nothing off another's discounts. */
function discountsOf(account: ABill): number {
  const price = account.price?.total ?? 0;
  const invoice = account.invoice?.curr?.total ?? 0;
  const coupon = Math.abs(account.coupon?.total ?? 0);
  // Engines write a coupon with or without a minus. Where more is paid than invoiced, as to a reseller, it is a charge.
  const isCharge = (account.payment?.curr?.total ?? 0) - invoice > EPSILON;
  return Math.max(0, price - invoice) + (isCharge ? 0 : coupon);
}
