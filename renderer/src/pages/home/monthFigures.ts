import type { Metric, PBill } from '#common/billRecords.ts';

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
  return {
    total: bill[metric]?.curr?.total ?? 0,
    onDemand: sum('onDemand'),
    subscription: sum('subscription'),
    discounts: Math.max(0, price - invoice) + Math.abs(bill.coupon?.total ?? 0),
  };
}
