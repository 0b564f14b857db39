/*
 * Pins down when a bill's estimate of 90 is passed on, with 2026-02-10 as the day asked from. The
 * period must be exactly that day's month, or the result is null.
 */
import { expect, test } from 'vitest';
import { zeroAmount } from '#common/mergeBills.ts';
import { backendMonthEstimate } from './backendMonthEstimate.ts';

const money = (est: number) => ({ curr: zeroAmount(), prev: zeroAmount(), est: { ...zeroAmount(), total: est } });

test.each([
  { case: 'the current month', start: '2026-02-01', end: '2026-02-28', missing: [], is: 90 },
  { case: 'a part of it', start: '2026-02-02', end: '2026-02-28', missing: [], is: null },
  { case: 'another month', start: '2026-01-01', end: '2026-01-31', missing: [], is: null },
  {
    case: 'an account without data but with an estimate',
    start: '2026-02-01',
    end: '2026-02-28',
    missing: [5],
    is: 90,
  },
  { case: 'an account without either', start: '2026-02-01', end: '2026-02-28', missing: [5, 0], is: null },
])('the month is expected to cost $is: $case', ({ start, end, missing, is }) => {
  // Each number becomes an account without data that has this estimate. With [5, 0] the 0 is not
  // positive, and one such account is enough for null.
  const accounts = missing.map(est => ({ noData: true, payment: money(est) }));
  expect(backendMonthEstimate(money(90), start, end, '2026-02-10', accounts)).toBe(is);
});
