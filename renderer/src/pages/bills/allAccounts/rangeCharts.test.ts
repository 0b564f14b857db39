import { expect, test } from 'vitest';
import { abill, amount, group, money, pbill } from '#common/billFixtures.ts';
import type { PBill, PBillVTagGroup } from '#common/billRecords.ts';
import { mergePBills } from '#common/mergeBills.ts';
import { nestedShares } from './charts/nestedShares.ts';
import { pbillTrendPoints } from './history/pbillTrendPoints.ts';
import { scopedPeriods } from './history/scopedPeriods.ts';
import { servicePeriods } from './history/servicePeriods.ts';
import { buildVTagSankey } from './vtag/buildVTagSankey.ts';
import { buildVTagTrend } from './vtag/buildVTagTrend.ts';

const labels = { others: 'Others', partial: 'Partial' };
const bucket = (timestamp: string, accounts: Record<string, number>, est = 0, noData = false): PBill =>
  pbill(
    timestamp,
    Object.entries(accounts).map(([id, cost]) => {
      const bill = abill(timestamp, [group('Compute', cost)], { id, name: id, noData });
      return { ...bill, payment: { ...bill.payment, est: amount(est) } };
    }),
    {
      noData,
      payment: { ...money(Object.values(accounts).reduce((sum, cost) => sum + cost, 0)).payment, est: amount(est) },
    },
  );

test('a month that begins without data has costs; one to come is expected, and says when an account is missing', () => {
  const days = [bucket('2024-01-15', { a: 0, b: 0 }, 0, true), bucket('2024-01-20', { a: 6, b: 4 })];
  const january = mergePBills(days, '2024-01', 'monthly');
  const points = pbillTrendPoints(
    [january, bucket('2024-02', { a: 8, b: 1 }), bucket('2024-03', { a: 0 }, 12, true)],
    'payment',
    '2024-02-10',
    labels,
  );
  expect(points.map(({ date, value, estimation, forecast }) => [date, value, estimation, forecast])).toEqual([
    ['2024-01-15~2024-01-20', 10, null, false],
    ['2024-02', 9, null, false],
    ['2024-03 · Partial', null, 12, true],
  ]);
  expect(points[0]!.items).toEqual([
    { name: 'a', value: 6 },
    { name: 'b', value: 4 },
  ]);
});

test.each([
  { type: 'AWS', periods: ['2024-05-31', '2024-05-30'] },
  { type: 'Linode', periods: ['2024-05'] },
])('in a range of days a service of $type was used in $periods', ({ type, periods }) => {
  const bill = (timestamp: string) => {
    const noData = type === 'Linode' && timestamp.length > 7;
    return pbill(timestamp, [
      abill(timestamp, noData ? [] : [group('Compute', 5)], { type, noData }),
      abill(timestamp, [], { id: 'other' }),
    ]);
  };
  const found = scopedPeriods([bill('2024-05-30'), bill('2024-05-31')], [bill('2024-05')], ({ id }) => id === 'a1');
  expect(servicePeriods(found, 'Compute', '2024-06-10').map(({ period }) => period)).toEqual(periods);
});

test('a month of which nobody has entered an account’s bill isn’t free since others have one', () => {
  const bill = pbill('2024-05', [
    abill('2024-05', [], { noData: true }),
    abill('2024-05', [group('Compute', 5)], { id: 'other' }),
  ]);
  const unknownOf = (wanted: string) => scopedPeriods([bill], [bill], ({ id }) => id === wanted)[0]!.noData;
  expect([unknownOf('a1'), unknownOf('other')]).toEqual([true, false]);
});

test.each([
  { services: 10, shown: 10, last: 'service 9' },
  { services: 11, shown: 10, last: 'Others' },
])('of $services services the rings show $shown', ({ services, shown, last }) => {
  const groups = Array.from({ length: services }, (_, rank) => group(`service ${rank}`, 20 - rank));
  const shares = nestedShares([abill('2024-05', groups)], 'payment', 'Others');
  expect(shares.services).toHaveLength(shown);
  expect(shares.services.at(-1)!.name).toBe(last);
  expect(shares.total).toBe(groups.reduce((sum, { payment }) => sum + payment.curr.total, 0));
});

const value = (name: string, accounts: Record<string, number>): PBillVTagGroup => ({
  ...money(Object.values(accounts).reduce((sum, cost) => sum + cost, 0)),
  value: name,
  byAccount: Object.entries(accounts).map(([accountId, cost]) => ({
    ...money(cost),
    accountId,
    accountName: '',
    accountType: 'AWS',
  })),
});
const labelOf = (name: string) => (name === 'N/A' ? 'Unassigned' : name);

test('the values of a virtual tag flow to twelve accounts and the others', () => {
  const many = Object.fromEntries(Array.from({ length: 14 }, (_, rank) => [`a${rank}`, 20 - rank]));
  const { nodes, links } = buildVTagSankey([value('N/A', many), value('Refunds', { a0: -5 })], 'payment', labelOf, {
    total: 'Total',
    others: 'Others',
  });
  expect(nodes.map(({ name }) => name)).toEqual([
    'Total',
    'Unassigned',
    ...Array.from({ length: 12 }, (_, rank) => `a${rank}`),
    'Others',
  ]);
  expect(links.at(-1)!.value).toBe(8 + 7);
});

test('each month of a virtual tag lists its five dearest values', () => {
  const byVTag = [1, 2, 3, 4, 5, 6].map(cost => value(cost === 6 ? 'N/A' : `v${cost}`, { a: cost }));
  const [point] = buildVTagTrend([{ ...bucket('2024-05', {}), byVTag }], 'payment', labelOf, 'Others');
  expect(point).toMatchObject({ label: '2024-05', value: 21, total: 21 });
  expect(point!.items.map(({ name }) => name)).toEqual(['Unassigned', 'v5', 'v4', 'v3', 'v2', 'Others']);
});
