import type { Amount, BillMoney, ChargeItem } from '#common/billRecords.ts';
import { zeroAmount } from '#common/mergeBills.ts';
import type { K8sBill, K8sResourceBill } from '#page/api/K8sService.ts';

function scaleAmount(amount: Amount | undefined, factor: number): Amount {
  const { total, onDemand, subscription, ...rest } = amount ?? zeroAmount();
  return { ...rest, total: total * factor, onDemand: onDemand * factor, subscription: subscription * factor };
}

/** What is paid, invoiced, listed and deducted for something in a period, and paid and invoiced in the one before. */
export interface Measures {
  curr: readonly number[];
  prev: readonly number[];
}

export const measuresOf = ({
  price,
  invoice,
  coupon,
  payment,
}: Pick<K8sBill, 'price' | 'invoice' | 'coupon' | 'payment'>): Measures => ({
  curr: [payment?.curr?.total ?? 0, invoice?.curr?.total ?? 0, price?.total ?? 0, coupon?.total ?? 0],
  prev: [payment?.prev?.total ?? 0, invoice?.prev?.total ?? 0],
});

function scaleBill<Bill extends BillMoney>(bill: Bill, { curr, prev }: Measures): Bill {
  const { price, invoice, discount, coupon, payment } = bill;
  const [paid, invoiced, listed, deducted] = curr as [number, number, number, number];
  const [paidBefore, invoicedBefore] = prev as [number, number];
  return {
    ...bill,
    price: scaleAmount(price, listed),
    invoice: {
      curr: scaleAmount(invoice?.curr, invoiced),
      prev: scaleAmount(invoice?.prev, invoicedBefore),
      est: scaleAmount(invoice?.est, invoiced),
    },
    discount: { curr: scaleAmount(discount?.curr, listed), prev: scaleAmount(discount?.prev, invoicedBefore) },
    coupon: scaleAmount(coupon, deducted),
    payment: {
      curr: scaleAmount(payment?.curr, paid),
      prev: scaleAmount(payment?.prev, paidBefore),
      est: scaleAmount(payment?.est ?? payment?.curr, paid),
    },
  };
}

/** Quantities and unit prices stay those of the whole resource. */
function scaleChargeItemsMoney(items: ChargeItem[], shares: Measures): ChargeItem[] {
  if ([...shares.curr, ...shares.prev].every(share => share === 1)) return items;
  return items.map(item => ({
    ...item,
    bill: scaleBill(item.bill, shares),
    elements: (item.elements ?? []).map(element => ({ ...element, bill: scaleBill(element.bill, shares) })),
  }));
}

/** Less than any amount of money: what rounding leaves of credits that pay all. */
const NOTHING = 1e-6;

/**
 * The scope's shares of a resource. What is paid and what is deducted have their own: a discount or credits may hold for a
 * part of the month alone, in which the scope had more of the resource than in the rest. Where nothing is due there is
 * nothing to divide by, and the share of what is paid, invoiced or listed counts; without any of them it is a whole.
 */
function sharesOf(part: readonly number[], whole: readonly number[]): number[] {
  const shares = whole.map((amount, at) =>
    Math.abs(amount) > NOTHING ? Math.min(1, Math.max(0, part[at]! / amount)) : undefined,
  );
  const known = shares.find(share => share !== undefined) ?? 1;
  return shares.map(share => share ?? known);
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
      curr: sharesOf(part.curr, whole.curr),
      // The period before has shares of its own, so that the items add up to the change that they explain.
      prev: sharesOf(part.prev, whole.prev),
    };
    return rbill.chargeItems ? { ...rbill, chargeItems: scaleChargeItemsMoney(rbill.chargeItems, shares) } : rbill;
  });
}
