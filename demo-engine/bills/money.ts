import type { Amount, BillMoney } from '#common/billRecords.ts';
import type { ChargeSum } from './charges.ts';

/** Cents charged by use and cents of subscriptions. */
type Cents = { onDemand: number; subscription: number };

/** The sums of one thing in one period. */
export class Sums {
  readonly price: Cents = { onDemand: 0, subscription: 0 };
  readonly invoice: Cents = { onDemand: 0, subscription: 0 };
  readonly coupon: Cents = { onDemand: 0, subscription: 0 };
  resources = 0;
  quantity = 0;
  charges = 0;
  overridden = false;

  add(sum: Omit<ChargeSum, 'bucket' | 'slot'>, subscription: boolean, times = 1): void {
    const part = subscription ? 'subscription' : 'onDemand';
    this.price[part] += sum.price * times;
    this.invoice[part] += sum.invoice * times;
    this.coupon[part] += sum.coupon * times;
    this.quantity += sum.quantity * times;
    this.resources += sum.resources;
    this.charges += sum.charges;
    this.overridden ||= sum.overridden;
  }

  addAll(other: Sums, times = 1): void {
    for (const part of ['onDemand', 'subscription'] as const) {
      this.price[part] += other.price[part] * times;
      this.invoice[part] += other.invoice[part] * times;
      this.coupon[part] += other.coupon[part] * times;
    }
    this.quantity += other.quantity * times;
    this.resources += other.resources;
    this.charges += other.charges;
    this.overridden ||= other.overridden;
  }

  get payment(): Cents {
    return difference(this.invoice, this.coupon);
  }

  get discount(): Cents {
    return difference(this.price, this.invoice);
  }

  get isEmpty(): boolean {
    const { price, invoice, coupon } = this;
    return [price, invoice, coupon].every(cents => cents.onDemand === 0 && cents.subscription === 0);
  }
}

const difference = (one: Cents, other: Cents): Cents => ({
  onDemand: one.onDemand - other.onDemand,
  subscription: one.subscription - other.subscription,
});

/** Cents as an amount of another currency. Cut far below a cent, so that rounding never adds up to one. */
export function units(cents: number, factor: number): number {
  return factor === 1 && Number.isInteger(cents) ? cents / 100 : Math.round(cents * factor * 1e4) / 1e6;
}

export function amountOf({ onDemand, subscription }: Cents, factor: number): Amount {
  return {
    total: units(onDemand + subscription, factor),
    onDemand: units(onDemand, factor),
    subscription: units(subscription, factor),
    overridden: false,
  };
}

export function sumOf(all: Iterable<Sums>): Sums {
  const total = new Sums();
  for (const sums of all) total.addAll(sums);
  return total;
}

const none = new Sums();

/** What one unit of the account's currency is worth in the bill's, in this period and in the one before. */
export type Factors = { curr: number; prev: number };

/**
 * The money fields of a bill, a group or a row. What isn't estimated is expected to stay as it is; a payment of nothing
 * isn't told.
 */
export function moneyOf({ curr, prev, est }: { curr?: Sums; prev?: Sums; est?: Sums }, factors: Factors): BillMoney {
  const [now, before] = [curr ?? none, prev ?? none];
  const expected = est ?? now;
  const expectedPayment = amountOf(expected.payment, factors.curr);
  return {
    price: amountOf(now.price, factors.curr),
    coupon: amountOf(now.coupon, factors.curr),
    arrears: amountOf(none.price, 1),
    invoice: {
      curr: amountOf(now.invoice, factors.curr),
      prev: amountOf(before.invoice, factors.prev),
      est: amountOf(expected.invoice, factors.curr),
    },
    payment: {
      curr: { ...amountOf(now.payment, factors.curr), overridden: now.overridden },
      prev: amountOf(before.payment, factors.prev),
      ...(expectedPayment.total !== 0 && { est: expectedPayment }),
    },
    discount: { curr: amountOf(now.discount, factors.curr), prev: amountOf(before.discount, factors.prev) },
  };
}
