/*
 * Follows usage rows and bills on their way to the charts. Rows are summed into groups by
 * aggregate, and those groups then feed the folding for a pie or, together with the ranking of
 * charge items, the bars. The treemap starts from bills instead, and its picks are looked up by
 * the same labels that its groups carry. Expected numbers are small sums that can be redone by
 * hand from the rows.
 */
import { expect, test } from 'vitest';
import { abill, group } from '#common/billFixtures.ts';
import { foldGroups } from '#page/components/charts/treemapTree.ts';
import { buildTreemapLeaves, leafId } from './buildTreemapLeaves.ts';
import { aggregate, chargeItemBars, rankChargeItems } from './chartGroups.ts';
import { toUsageChartRows } from './toUsageChartRows.ts';

/**
 * The invoice is twice the payment, so a test that reads the wrong metric gets a visibly different
 * number.
 */
const row = (key: string, chargeItemName: string, payment: number, previousPayment = 0) => ({
  groupKey: { key, desc: '' },
  chargeItemName,
  payment,
  previousPayment,
  invoice: payment * 2,
  previousInvoice: 0,
});

test('groups and their charge items come largest first, with refunds and without rounding', () => {
  // The name constructor exists on every plain object, so a lookup that isn't a Map would find
  // something there before the first row. The two rows at the end cost nothing and must leave no
  // group behind.
  const rows = [
    row('disk', 'storage', 1),
    row('compute', 'constructor', 2, 9),
    row('compute', 'hours', 4, 1),
    row('compute', 'constructor', 3, 1),
    row('compute', 'refund', -3, 5),
    row('compute', 'dust', 0.005),
    ...toUsageChartRows([{}, { groupKey: { desc: 'Support' }, chargeItemCode: 'plan' }]),
  ];
  // The total is 5 + 4 - 3 + 0.005 = 6.005: the dust counts towards it although it is too small to
  // be listed as an item. The previous amounts give 9 + 1 + 1 + 5 = 16.
  expect(aggregate(rows, 'payment')).toEqual([
    {
      name: 'compute',
      total: 6.005,
      prev: 16,
      items: [
        { name: 'constructor', value: 5, prev: 10 },
        { name: 'hours', value: 4, prev: 1 },
        { name: 'refund', value: -3, prev: 5 },
      ],
    },
    { name: 'disk', total: 1, prev: 0, items: [{ name: 'storage', value: 1, prev: 0 }] },
  ]);
  // Doubled to 0.0102, the amount is large enough to be listed. Empty names become a dash, and
  // without the delta there is no prev at all.
  expect(aggregate([row('', '', 0.0051)], 'invoice', false)).toEqual([
    { name: '—', total: 0.0102, items: [{ name: '—', value: 0.0102 }] },
  ]);
});

/**
 * Payments fall from 100 by one for each group, and each group has a charge item of its own, so
 * the index is also the rank of both.
 */
const groupsOf = (count: number) =>
  aggregate(
    Array.from({ length: count }, (_, index) => row(`g${index}`, `item ${index}`, 100 - index)),
    'payment',
    false,
  );

test('a pie has twelve slices at most, of which the last holds the rest', () => {
  expect(foldGroups(groupsOf(12), 'Others')).toHaveLength(12);
  // With thirteen groups, eleven stay and the last two, 100 - 11 and 100 - 12, are folded into one
  // slice.
  const folded = foldGroups(groupsOf(13), 'Others');
  expect(folded).toHaveLength(12);
  expect(folded.at(-1)).toMatchObject({ name: 'Others', total: 89 + 88, items: [{ name: 'Others', value: 89 + 88 }] });
});

test('bars show the twenty largest groups, and charge items beyond the eighth as one', () => {
  const groups = groupsOf(25);
  const bars = chargeItemBars(groups, rankChargeItems(groups));
  expect(bars).toHaveLength(20);
  // Item 7 costs 100 - 7 = 93 and is the last with a series of its own. Item 19 has rank 19, which
  // is capped to 8, so its 81 lands in the shared ninth place.
  expect(bars[7]!.values.indexOf(93)).toBe(7);
  expect(bars[19]!.values).toEqual([...Array.from({ length: 8 }), 81]);
  const eight = groupsOf(8);
  // With no more than eight charge items there is no shared place at the end.
  expect(chargeItemBars(eight, rankChargeItems(eight))[0]!.values).toHaveLength(8);
});

test('bars show refunds too, below zero, and costs have the first colours', () => {
  const rows = [row('compute', 'hours', 4), row('compute', 'refund', -9), row('credit', 'voucher', -100)];
  const all = aggregate(rows, 'payment', false);
  const ranked = rankChargeItems(all);
  expect(ranked.map(({ name }) => name)).toEqual(['hours', 'refund', 'voucher']);
  // Undefined means that the group has no such charge item, which differs from one that costs 0.
  // Compute comes to 4 - 9 = -5 and so stays ahead of credit with -100.
  expect(chargeItemBars(all, ranked)).toEqual([
    { name: 'compute', values: [4, -9, undefined] },
    { name: 'credit', values: [undefined, undefined, -100] },
  ]);
});

test('each leaf opens its own account, also where two have one name', () => {
  const described = group('', 5, { groupKey: { key: '', desc: 'Support' } });
  const bills = [
    abill('2024-01', [group('ecs', 10), described], { id: 'a', name: 'Shop' }),
    abill('2024-01', [group('ecs', 70), group('free', 0)], { id: 'b', name: 'Shop' }),
    abill('2024-01', [group('ecs', 0)], { id: 'c', name: '' }),
  ];
  // Two accounts are called Shop, so their ids are added to the labels; without that, their ecs
  // leaves would share one id and the later pick would replace the earlier. The third account
  // costs nothing and gets no group.
  const { groups, picks } = buildTreemapLeaves(bills, 'payment', { start: '2024-01', end: '2024-03' }, true);
  expect(groups.map(({ name, type, total, prev }) => [name, type, total, prev])).toEqual([
    ['Shop (b)', 'AWS', 70, 35],
    ['Shop (a)', 'AWS', 15, 7.5],
  ]);
  // The bill was made for January, but the pick carries the end of the range as its timestamp.
  expect(picks.get(leafId(groups[0]!.name, 'ecs'))).toMatchObject({
    abill: { id: 'b', timestamp: '2024-03' },
    groupKey: 'ecs',
    start: '2024-01',
    end: '2024-03',
  });
  // A group without a key is found by its description, while the pick keeps the empty key.
  expect(picks.get(leafId('Shop (a)', 'Support'))).toMatchObject({ groupKey: '', groupLabel: 'Support' });
});
