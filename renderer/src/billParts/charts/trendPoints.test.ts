/*
 * Checks the points of a trend and the choice of groups to draw over it. The bills are fixtures
 * with an estimate added to the whole and, where needed, to the groups. The date as of which they
 * are read is fixed in June 2024, so May is over, June is under way and July lies ahead.
 */
import { expect, test } from 'vitest';
import { abill, amount, group } from '#common/billFixtures.ts';
import type { ABill, BillGroup } from '#common/billRecords.ts';
import { overlayGroups, trendPoints } from './trendPoints.ts';

const expecting = (name: string, payment: number, est: number): BillGroup => {
  const posted = group(name, payment);
  return { ...posted, payment: { ...posted.payment, est: amount(est) } };
};

/**
 * Sets the estimate of the whole bill; those of its groups are set apart from it, by expecting.
 */
const month = (timestamp: string, groups: BillGroup[], est: number, fields: Partial<ABill> = {}): ABill => {
  const bill = abill(timestamp, groups, fields);
  return { ...bill, payment: { ...bill.payment, est: amount(est) } };
};

const points = (bills: ABill[], overlay?: string) => trendPoints(bills, 'payment', '2024-06-10', 'Others', overlay);

test('a trend tells what was posted from what is expected', () => {
  const range = [
    month('2024-05', [expecting('ECS', 10, 99)], 99),
    month('2024-06', [expecting('ECS', 4, 12)], 12),
    month('2024-07', [expecting('ECS', 0, 13)], 13, { noData: true }),
  ];
  // May drops its estimate of 99 because the month is over. June keeps both amounts, and its total
  // is what was posted. July has nothing posted, so its total and items come from the estimates.
  expect(points(range)).toMatchObject([
    { label: '2024-05', value: 10, estimation: null, total: 10, forecast: false, items: [{ name: 'ECS', value: 10 }] },
    { label: '2024-06', value: 4, estimation: 12, total: 4, forecast: false, estimate: 12 },
    { label: '2024-07', value: null, estimation: 13, total: 13, forecast: true, items: [{ name: 'ECS', value: 13 }] },
  ]);
  expect(points([abill('2024-06-09', [group('ECS', 1)])])).toMatchObject([{ label: '06-09', date: '2024-06-09' }]);
});

test('a point lists its five largest groups, and the others as one unless they come to nothing', () => {
  const costs = (...amounts: number[]) =>
    abill(
      '2024-05',
      amounts.map((cost, index) => group(`g${index}`, cost)),
    );
  const items = (bill: ABill) => points([bill])[0]!.items.map(({ name, value }) => [name, value]);
  // Five groups are named, the remaining 2 + 1 make the others, and 0.004 is too small to count.
  expect(items(costs(1, 7, 3, 0.004, 6, 5, 4, 2))).toEqual([
    ['g1', 7],
    ['g4', 6],
    ['g5', 5],
    ['g6', 4],
    ['g2', 3],
    ['Others', 3],
  ]);
  // The sixth and seventh, 2 and -2, cancel out, so no item is added for them.
  expect(items(costs(9, 8, 7, 6, 5, 2, -2))).toHaveLength(5);
});

test('one group can be drawn over the whole, at zero where it cost nothing', () => {
  const range = [
    abill('2024-04', [group('ECS', 10), group('OSS', 3)]),
    abill('2024-05', [group('ECS', 10)]),
    abill('2024-07', [group('OSS', 3)]),
  ];
  // May was posted without the group and gives 0; July isn't posted and gives null.
  expect(points(range, 'OSS').map(({ group: cost }) => cost)).toEqual([3, 0, null]);
});

test('the groups to draw are offered once, by key, with the description that came first', () => {
  const named = (key: string, desc: string) => group('', 1, { groupKey: { key, desc } });
  const range = [
    abill('2024-04', [named('b', 'Beta'), named('', 'only described'), named('', '')]),
    abill('2024-05', [named('b', 'renamed'), named('a', 'a')]),
  ];
  // The second description of b is ignored, a isn't repeated as its own description, and the group
  // with neither key nor description is left out.
  expect(overlayGroups(range)).toEqual([
    { value: 'a', label: 'a' },
    { value: 'b', label: 'b · Beta' },
    { value: 'only described', label: 'only described' },
  ]);
});
