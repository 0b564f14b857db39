import type { Amount, BillMoney } from '#common/billRecords.ts';
import { zeroAmount } from '#common/mergeBills.ts';
import type { K8sResourceBill } from '#page/api/K8sService.ts';

function scaleBill<Bill extends BillMoney>(bill: Bill, factor: number): Bill {
  const scale = (amount: Amount | undefined): Amount => {
    const { total, onDemand, subscription, ...rest } = amount ?? zeroAmount();
    return { ...rest, total: total * factor, onDemand: onDemand * factor, subscription: subscription * factor };
  };
  const { price, invoice, discount, coupon, payment } = bill;
  return {
    ...bill,
    price: scale(price),
    invoice: { curr: scale(invoice?.curr), prev: scale(invoice?.prev), est: scale(invoice?.est) },
    discount: { curr: scale(discount?.curr), prev: scale(discount?.prev) },
    coupon: scale(coupon),
    payment: { curr: scale(payment?.curr), prev: scale(payment?.prev), est: scale(payment?.est ?? payment?.curr) },
  };
}

/**
 * One month's bills of the resources behind a scope, whose charge items cost what falls to the scope. Quantities, unit
 * prices and the bills' own amounts stay those of the whole resources. `scopePayments` tells what the scope pays of each;
 * a resource that it doesn't name wasn't the scope's in that month.
 */
export function allocateRBillCharges(
  rbills: readonly K8sResourceBill[],
  scopePayments: ReadonlyMap<string, number>,
): K8sResourceBill[] {
  return rbills.flatMap(rbill => {
    const part = scopePayments.get(rbill.resourceId);
    if (part === undefined) return [];
    const whole = rbill.payment?.curr?.total ?? 0;
    const factor = whole ? Math.min(1, Math.max(0, part / whole)) : 1;
    const chargeItems = rbill.chargeItems?.map(item => ({
      ...item,
      bill: scaleBill(item.bill, factor),
      elements: (item.elements ?? []).map(element => ({ ...element, bill: scaleBill(element.bill, factor) })),
    }));
    return chargeItems ? { ...rbill, chargeItems } : rbill;
  });
}
