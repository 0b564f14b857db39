import type { Amount, BillMoney, ChargeItem } from '#common/billRecords.ts';
import { zeroAmount } from '#common/mergeBills.ts';
import type { K8sResourceBill } from '#page/api/K8sService.ts';

function scaleAmount(amount: Amount | undefined, factor: number): Amount {
  const { total, onDemand, subscription, ...rest } = amount ?? zeroAmount();
  return { ...rest, total: total * factor, onDemand: onDemand * factor, subscription: subscription * factor };
}

/** A part of something in a period, and in the one before. */
export interface Parts {
  curr: number;
  prev: number;
}

function scaleBill<Bill extends BillMoney>(bill: Bill, { curr: factor, prev: factorBefore }: Parts): Bill {
  const { price, invoice, discount, coupon, payment } = bill;
  return {
    ...bill,
    price: scaleAmount(price, factor),
    invoice: {
      curr: scaleAmount(invoice?.curr, factor),
      prev: scaleAmount(invoice?.prev, factorBefore),
      est: scaleAmount(invoice?.est, factor),
    },
    discount: { curr: scaleAmount(discount?.curr, factor), prev: scaleAmount(discount?.prev, factorBefore) },
    coupon: scaleAmount(coupon, factor),
    payment: {
      curr: scaleAmount(payment?.curr, factor),
      prev: scaleAmount(payment?.prev, factorBefore),
      est: scaleAmount(payment?.est ?? payment?.curr, factor),
    },
  };
}

/** Quantities and unit prices stay those of the whole resource. */
function scaleChargeItemsMoney(items: ChargeItem[], shares: Parts): ChargeItem[] {
  if (shares.curr === 1 && shares.prev === 1) return items;
  return items.map(item => ({
    ...item,
    bill: scaleBill(item.bill, shares),
    elements: (item.elements ?? []).map(element => ({ ...element, bill: scaleBill(element.bill, shares) })),
  }));
}

/**
 * The scope's share of a resource. If the resource cost nothing there is nothing to divide by, and it counts as a
 * whole.
 */
function shareOf(part: number, whole: number): number {
  return whole === 0 ? 1 : Math.min(1, Math.max(0, part / whole));
}

/**
 * One month's bills of the resources behind a scope, with the scope's share of their charge items. The bills' own amounts
 * stay those of the whole resources. `scopePayments` tells what the scope pays for each resource; a resource that it
 * doesn't name wasn't the scope's in that month.
 */
export function allocateRBillCharges(
  rbills: readonly K8sResourceBill[],
  scopePayments: ReadonlyMap<string, Parts>,
): K8sResourceBill[] {
  return rbills.flatMap(rbill => {
    const part = scopePayments.get(rbill.resourceId);
    if (part === undefined) return [];
    const shares = {
      curr: shareOf(part.curr, rbill.payment?.curr?.total ?? 0),
      // The period before has a share of its own, so that the items add up to the change that they explain.
      prev: shareOf(part.prev, rbill.payment?.prev?.total ?? 0),
    };
    return rbill.chargeItems ? { ...rbill, chargeItems: scaleChargeItemsMoney(rbill.chargeItems, shares) } : rbill;
  });
}
