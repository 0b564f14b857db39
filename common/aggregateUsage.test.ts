/*
 * Feeds small hand-made bills and usage answers through the aggregation functions and compares the
 * rows that come out. Periods are mostly given newest first, so that the tests tell the order of
 * the input from the order of time. The fixtures derive the other amounts from the one payment
 * passed in.
 */
import { expect, test } from 'vitest';
import {
  aggregateABillDetailRows,
  aggregateTrendGroups,
  aggregateUsageGroups,
  toBriefUsageModel,
} from './aggregateUsage.ts';
import { abill, amount, group, money, usage } from './billFixtures.ts';
import type { Dimension } from './billRecords.ts';

const dim = (groupBy: string, key: string): Dimension => ({ groupBy, groupKey: { key, desc: '' } });
const row = (payment: number, ...dims: Dimension[]) => ({ ...money(payment), dims });

test('groups over several periods: one row each, small change left out', () => {
  // With neither key nor description, the group is still kept and gets the label "—" as its id.
  const nameless = group('', 2, { groupKey: { key: '', desc: '' } });
  const bills = [
    abill('2024-02', [group('ecs', 10), group('dust', 0.001)]),
    abill('2024-01', [group('ecs', 5), nameless]),
  ];
  // "ecs" sums to 10 + 5 = 15 with its months in ascending order, while "dust" with 0.001 in all
  // falls under the threshold and gets no row.
  expect(aggregateTrendGroups(bills)).toMatchObject([
    {
      id: 'ecs',
      payment: 15,
      price: 30,
      months: [
        { month: '2024-01', payment: 5 },
        { month: '2024-02', payment: 10 },
      ],
    },
    { id: '—', payment: 2 },
  ]);
});

test.each([
  { case: 'a day', timestamp: '2024-01-31', name: '2024-01-31' },
  {
    case: 'a part of a month',
    timestamp: '2024-01',
    span: { start: '2024-01-15', end: '2024-01-31' },
    name: '2024-01-15~2024-01-31',
  },
])('what a group cost in $case stands under $name', ({ timestamp, span, name }) => {
  const bill = abill(timestamp, [group('ecs', 1)], span && { span });
  expect(aggregateTrendGroups([bill])[0]!.months[0]!.month).toBe(name);
});

test('detail rows with the same dimensions are one, and all rows have the same columns', () => {
  const bills = [
    abill('2024-01', [
      group('ecs', 3, { rows: [row(1, dim('region', 'A'), dim('tag', 'x')), row(2, dim('region', 'B'))] }),
    ]),
    abill('2024-02', [group('ecs', 4, { rows: [row(4, dim('tag', 'x'), dim('region', 'A'))] })]),
  ];
  // The first and the last row differ only in the order of region and tag, so they merge to 1 + 4
  // = 5. The row of region B has no tag and gets a blank one, which keeps the columns aligned.
  const rows = aggregateABillDetailRows(bills, 'service');
  expect(rows.map(({ dims, payment }) => [...dims.map(({ groupKey }) => groupKey.key), payment.curr.total])).toEqual([
    ['ecs', 'A', 'x', 5],
    ['ecs', 'B', '', 2],
  ]);
  // "total" is not a dimension, so no column is put in front for it.
  expect(aggregateABillDetailRows(bills, 'total')[0]!.dims.map(({ groupBy }) => groupBy)).toEqual(['region', 'tag']);
});

test('usage adds up over periods; unit prices and estimates stay the first ones', () => {
  // Belongs to the earlier month but the later bucket. The merged row keeps 0.5 from the bucket
  // that comes first in the input, and 0.7 shows up only in the point of 2024-01.
  const dearer = [{ unit: 'GB', curr: 0.7, prev: 0, est: 0 }];
  const buckets = [
    { timestamp: '2024-02', byGroup: [usage('item', 2)] },
    { timestamp: '2024-01', byGroup: [usage('item', 3, { priceByUnit: dearer }), usage('other', 1)] },
  ];
  // Merging adds in place, so this copy proves that it happens on clones and not on the caller's
  // rows.
  const before = structuredClone(buckets);
  const [item, other] = aggregateUsageGroups(buckets);
  expect(buckets).toEqual(before);
  expect(item).toMatchObject({
    bill: { payment: { curr: amount(5) }, invoice: { curr: amount(7.5), est: amount(6) }, price: amount(10) },
    usageByUnit: [{ unit: 'GB', curr: 5 }],
    priceByUnit: [{ curr: 0.5 }],
    orderList: [{ payment: 5, count: 2 }],
    periods: [
      { timestamp: '2024-01', payment: 3, priceByUnit: [{ curr: 0.7 }] },
      { timestamp: '2024-02', payment: 2, priceByUnit: [{ curr: 0.5 }] },
    ],
  });
  expect(other!.periods).toHaveLength(1);
  // A bucket with an empty timestamp adds to the sums but makes no point, and a null group list
  // counts as empty.
  expect(
    aggregateUsageGroups([
      { timestamp: '', byGroup: [usage('item', 2)] },
      { timestamp: '', byGroup: null },
    ])[0]!.periods,
  ).toBeUndefined();
});

test('a brief usage answer holds one row for each charge item', () => {
  const named = { groupKey: { key: 'ecs', desc: '' }, serviceName: 'ECS', chargeItemCode: 'cpu' };
  // "a" and "b" agree in group, service and charge item and become one row of 2 + 3 = 5, while "c"
  // differs in its charge item and stays apart.
  const byGroup = [usage('a', 2, named), usage('b', 3, named), usage('c', 1, { ...named, chargeItemCode: 'disk' })];
  const { usageList } = toBriefUsageModel({ data: { usageList: [{ timestamp: '2024-01', byGroup }] } }).data;
  expect(usageList[0]!.byGroup).toMatchObject([
    { bill: { payment: { curr: { total: 5 } } }, usageByUnit: [{ unit: 'GB', curr: 5 }], orderList: [{ count: 2 }] },
    { chargeItemCode: 'disk', bill: { payment: { curr: { total: 1 } } } },
  ]);
  expect(toBriefUsageModel({}).data.usageList).toEqual([]);
});
