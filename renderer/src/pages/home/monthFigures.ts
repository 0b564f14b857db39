import type { Metric, PBill } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';

export interface MonthFigures {
  total: number;
  onDemand: number;
  subscription: number;
  /** List price that wasn't invoiced, and coupons. Always of the invoice. */
  discounts: number;
}

export function monthFigures(bill: PBill, metric: Metric): MonthFigures {
  const sum = (part: 'onDemand' | 'subscription') =>
    (bill.vIzoze ?? []).reduce((total, account) => total + (account[metric]?.curr?.[part] ?? 0), 0);
  const price = bill.price?.total ?? 0;
  const invoice = bill.invoice?.curr?.total ?? 0;
  const coupon = Math.abs(bill.coupon?.total ?? 0);
  // Engines write a coupon with or without a minus. Where more is paid than invoiced, as to a reseller, it is a charge.
  const isCharge = (bill.payment?.curr?.total ?? 0) - invoice > EPSILON;
  return {
    total: bill[metric]?.curr?.total ?? 0,
    onDemand: sum('onDemand'),
    subscription: sum('subscription'),
    discounts: Math.max(0, price - invoice) + (isCharge ? 0 : coupon),
  };
}
