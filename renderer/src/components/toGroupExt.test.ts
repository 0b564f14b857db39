/*
 * Runs `toGroupExt` on groups that hold nothing but payment totals.
 */
import { expect, test } from 'vitest';
import type { BillGroup } from '#common/billRecords.ts';
import { toGroupExt } from './toGroupExt.ts';

// Amounts are rounded to cents before they are subtracted: 0.005 becomes 1 cent, so 500 - 1 gives
// 4.99. The rate stays 0, as the base must exceed 0.005.
test.each([
  { case: 'float noise', curr: 0.1 + 0.2, prev: 0.1, change: 0.2, changeRate: 2 },
  { case: 'less than half a cent less', curr: 10, prev: 10.004, change: 0, changeRate: 0 },
  { case: 'a refund before', curr: 5, prev: -10, change: 15, changeRate: 1.5 },
  { case: 'next to nothing before', curr: 5, prev: 0.005, change: 4.99, changeRate: 0 },
])('$case', ({ curr, prev, change, changeRate }) => {
  const group = { payment: { curr: { total: curr }, prev: { total: prev } } } as BillGroup;
  expect(toGroupExt(group)).toMatchObject({ change, changeRate });
});
