import { expect, test } from 'vitest';
import { abill, amount, pbill } from '#common/billFixtures.ts';
import { monthFigures } from './monthFigures.ts';

const account = (coupon: number, payment: number) => {
  const bill = abill('2026-12', []);
  bill.price = amount(1000);
  bill.invoice.curr = amount(900);
  bill.coupon = amount(coupon);
  bill.payment.curr = amount(payment);
  return bill;
};
const credited = account(30, 870);
const resold = account(-30, 930);

test.each([
  { case: 'a coupon', accounts: [credited], discounts: 130 },
  { case: 'a coupon with a minus', accounts: [account(-30, 870)], discounts: 130 },
  { case: 'what a reseller or an entered amount adds', accounts: [resold], discounts: 100 },
  { case: "a coupon beside another account's reseller", accounts: [credited, resold], discounts: 230 },
])('discounts and credits with $case', ({ accounts, discounts }) => {
  expect(monthFigures(pbill('2026-12', accounts), 'payment').discounts).toBe(discounts);
});
