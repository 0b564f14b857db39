/*
 * Checks how `summaryTotals` adds and compares costs, with one currency and with two.
 */
import { expect, test } from 'vitest';
import { summaryTotals } from './summaryTotals.ts';

const item = (category: string, currency: string, cost: number, costPrev: number) => ({
  category,
  currency,
  cost,
  costPrev,
  count: 2,
  activeCount: 1,
});

test('amounts are added up and compared within one currency', () => {
  const [servers, disks, databases] = [
    item('compute', 'USD', 100, 80),
    item('block', 'USD', 20, 20),
    item('db', 'CNY', 700, 600),
  ];
  // 100 + 20 against 80 + 20 gives (120 − 100) / 100 = 0.2.
  expect(summaryTotals([servers, disks]).costs).toEqual([{ currency: 'USD', cost: 120, costPrev: 100, change: 0.2 }]);
  // The disks come last yet still join the USD entry, and a second currency makes both changes
  // null.
  expect(summaryTotals([servers, databases, disks])).toMatchObject({
    count: 6,
    active: 3,
    costs: [
      { currency: 'USD', cost: 120, change: null },
      { currency: 'CNY', cost: 700, change: null },
    ],
  });
});
