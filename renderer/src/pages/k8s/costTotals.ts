import type { K8sBill } from '#page/api/K8sService.ts';

/** What a cluster costs in a month or day. */
export interface K8sCostTotals {
  /** List price. */
  gross: number;
  invoice: number;
  coupon: number;
  payment: number;
  /** The part of the payment for spare capacity. */
  idle: number;
}

/** The cost rows of one month or day together. Without any, nobody knows what it cost, and the amounts read "—". */
export function costTotals(bills: readonly K8sBill[]): K8sCostTotals {
  const none = bills.length ? 0 : Number.NaN;
  const totals = { gross: none, invoice: none, coupon: none, payment: none, idle: none };
  for (const { price, invoice, coupon, payment, isIdle } of bills) {
    const paid = payment?.curr?.total ?? 0;
    totals.gross += price?.total ?? 0;
    totals.invoice += invoice?.curr?.total ?? 0;
    totals.coupon += coupon?.total ?? 0;
    totals.payment += paid;
    if (isIdle) totals.idle += paid;
  }
  return totals;
}
