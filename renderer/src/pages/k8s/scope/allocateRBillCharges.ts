import type { Amount, BillMoney, ChargeItem } from '#common/billRecords.ts';
import { zeroAmount } from '#common/mergeBills.ts';
import type { K8sBill, K8sResourceBill } from '#page/api/K8sService.ts';

function scaleAmount(amount: Amount | undefined, factor: number): Amount {
  const { total, onDemand, subscription, ...rest } = amount ?? zeroAmount();
  return { ...rest, total: total * factor, onDemand: onDemand * factor, subscription: subscription * factor };
}

/** What is paid, invoiced and, where it is known, listed for something in a period, and in the one before. */
export interface Measures {
  curr: readonly number[];
  prev: readonly number[];
}

export const measuresOf = ({ price, invoice, payment }: Pick<K8sBill, 'price' | 'invoice' | 'payment'>): Measures => ({
  curr: [payment?.curr?.total ?? 0, invoice?.curr?.total ?? 0, price?.total ?? 0],
  prev: [payment?.prev?.total ?? 0, invoice?.prev?.total ?? 0],
});

interface Shares {
  curr: number;
  prev: number;
}

function scaleBill<Bill extends BillMoney>(bill: Bill, { curr: factor, prev: factorBefore }: Shares): Bill {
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
function scaleChargeItemsMoney(items: ChargeItem[], shares: Shares): ChargeItem[] {
  if (shares.curr === 1 && shares.prev === 1) return items;
  return items.map(item => ({
    ...item,
    bill: scaleBill(item.bill, shares),
    elements: (item.elements ?? []).map(element => ({ ...element, bill: scaleBill(element.bill, shares) })),
  }));
}

/** Less than any amount of money: what rounding leaves of credits that pay all. */
const NOTHING = 1e-6;

/**
 * The scope's share of a resource: of what is paid for it, or invoiced where credits pay all. If the resource cost nothing
 * there is nothing to divide by, and it counts as a whole.
 */
function shareOf(part: readonly number[], whole: readonly number[]): number {
  const at = whole.findIndex(amount => Math.abs(amount) > NOTHING);
  return at < 0 ? 1 : Math.min(1, Math.max(0, part[at]! / whole[at]!));
}

/**
 * One month's bills of the resources behind a scope, with the scope's share of their charge items. The bills' own amounts
 * stay those of the whole resources. `scopeParts` tells what the scope bears of each resource; a resource that it
 * doesn't name wasn't the scope's in that month.
 */
export function allocateRBillCharges(
  rbills: readonly K8sResourceBill[],
  scopeParts: ReadonlyMap<string, Measures>,
): K8sResourceBill[] {
  return rbills.flatMap(rbill => {
    const part = scopeParts.get(rbill.resourceId);
    if (part === undefined) return [];
    const whole = measuresOf(rbill);
    const shares = {
      curr: shareOf(part.curr, whole.curr),
      // The period before has a share of its own, so that the items add up to the change that they explain.
      prev: shareOf(part.prev, whole.prev),
    };
    return rbill.chargeItems ? { ...rbill, chargeItems: scaleChargeItemsMoney(rbill.chargeItems, shares) } : rbill;
  });
}
