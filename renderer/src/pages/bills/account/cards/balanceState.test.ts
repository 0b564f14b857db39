/*
 * Runs balanceState over a table of balances and expected payments, checking both the status and
 * what is left.
 */
import { expect, test } from 'vitest';
import { amount } from '#common/billFixtures.ts';
import { balanceState } from './balanceState.ts';

// Arrears go before the sum: 1000 left is still `arrears` when 20 is overdue. A balance of exactly
// 50 for 50 due suffices, and a forecast 10 below what is paid counts as nothing due, not as a
// gain.
test.each([
  { balance: -100, due: 50, is: { status: 'arrears', left: -150 } },
  { balance: 1000, due: 0, arrears: 20, is: { status: 'arrears', left: 1000 } },
  { balance: 30, due: 50, is: { status: 'low', left: -20 } },
  { balance: 50, due: 50, is: { status: 'sufficient', left: 0 } },
  { balance: 80, due: -10, is: { status: 'sufficient', left: 80 } },
  { balance: 0, due: undefined, is: { status: 'sufficient', left: 0 } },
])('a balance of $balance with $due still due is $is.status', ({ balance, due, arrears = 0, is }) => {
  // The forecast is a total, so 50 due on top of 200 paid is 250; undefined leaves the forecast
  // out altogether.
  const est = due === undefined ? {} : { est: amount(200 + due) };
  const payment = { curr: amount(200), prev: amount(0), ...est };
  expect(balanceState({ payment, arrears: amount(arrears) }, balance)).toEqual(is);
});
