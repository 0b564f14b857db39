import { expect, test } from 'vitest';
import { pbill } from '#common/billFixtures.ts';
import type { Amount } from '#common/billRecords.ts';
import { monthFigures } from './monthFigures.ts';

const amount = (total: number): Amount => ({ total, onDemand: total, subscription: 0, overridden: false });

test.each([
  { case: 'a coupon', coupon: 30, payment: 870, discounts: 130 },
  { case: 'a coupon with a minus', coupon: -30, payment: 870, discounts: 130 },
  { case: 'what a reseller or an entered amount adds', coupon: -30, payment: 930, discounts: 100 },
])('discounts and credits with $case', ({ coupon, payment, discounts }) => {
  const bill = pbill('2026-12', []);
  bill.price = amount(1000);
  bill.invoice.curr = amount(900);
  bill.coupon = amount(coupon);
  bill.payment.curr = amount(payment);
  expect(monthFigures(bill, 'payment').discounts).toBe(discounts);
});
