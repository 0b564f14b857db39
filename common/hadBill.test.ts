/*
 * Checks when a rise in cost must be put down to an incomplete earlier period rather than to
 * higher spending.
 */
import { expect, test } from 'vitest';
import { abill, amount } from './billFixtures.ts';
import { followsGap } from './hadBill.ts';

const costs = (curr: number, prev: number) => ({ curr: amount(curr), prev: amount(prev) });
/**
 * The extra fields are spread last, so a case can mark a bill as cut or without data.
 */
const billOf = (curr: number, prev: number, fields = {}) =>
  abill('2024-03', [], { payment: costs(curr, prev), invoice: { ...costs(curr, prev), est: amount(curr) }, ...fields });

// An earlier sum of 0 isn't enough: the second case has no earlier bill at all, the third one
// marked noData.
test.each([
  { case: 'whole months', now: billOf(9, 8), before: billOf(8, 8), is: false },
  { case: 'an account that has begun', now: billOf(9, 0), before: undefined, is: false },
  { case: 'a month without the bill', now: billOf(9, 0), before: billOf(0, 8, { noData: true }), is: true },
  { case: 'a month of which the first days are known', now: billOf(9, 2, { isPreviousCut: true }), is: true },
  { case: 'a month within which the account has begun', now: billOf(9, 2, { isPreviousBegun: true }), is: true },
])('whether a sum seems to rise by a missing bill: $case', ({ now, before, is }) => {
  expect(followsGap([now], before && [before])).toBe(is);
});
