import { expect, test } from 'vitest';
import { amount, money } from '#common/billFixtures.ts';
import type { ChargeItem, RBill } from '#common/billRecords.ts';
import { flattenChargeItemElements } from './flattenChargeItemElements.ts';
import { buildChargeItemPaymentMetrics, buildEstimationMap, historyPoints } from './historySeries.ts';

const item = (name: string, invoice: number, payment = invoice): ChargeItem => ({
  code: `code-${name}`,
  name,
  bill: {
    ...money(0),
    invoice: { curr: amount(invoice), prev: amount(0), est: amount(0) },
    payment: { curr: amount(payment), prev: amount(0) },
    currency: 'USD',
  },
  elements: [
    { key: 'a', chargeType: '', regionCode: '', regionName: '', spec: '', bill: { ...money(1), currency: '' } },
  ],
});
const day = (timestamp: string, estimate: number, chargeItems: ChargeItem[] = []): RBill => ({
  ...money(0),
  timestamp,
  granularity: 'daily',
  currency: 'USD',
  chargeItems,
  invoice: { curr: amount(1), prev: amount(0), est: amount(estimate) },
});

test('a day has a value for every item that was ever invoiced, whatever the items are called', () => {
  const history = [
    day('2024-06-02', 0, [item('label', 3), item('never invoiced', 0, 9)]),
    day('2024-06-01', 12.3, [item('label', 0, 1), item('constructor', 2), item('', 4), item('refund', -5)]),
  ];
  const metrics = buildChargeItemPaymentMetrics(history);
  expect(metrics.map(({ groupName, values }) => [groupName, ...(values ?? [])])).toEqual([
    ['constructor', 2, 0],
    ['code-', 4, 0],
    ['refund', -5, 0],
    ['label', 1, 3],
  ]);
  expect(historyPoints(metrics, history, 'daily')).toEqual([
    { label: '06-01', ts: '2024-06-01', estimation: 12.3, values: [2, 4, -5, 1] },
    { label: '06-02', ts: '2024-06-02', estimation: 0, values: [0, 0, 0, 3] },
  ]);
});

test('a series of estimates counts instead of those of the bills', () => {
  const history = [day('2024-06-01T00:00:00Z', 7), day('2024-06-02', 0.004)];
  const series = { groupName: 'Estimation', timestamps: ['2024-06'], values: [5] };
  expect([...buildEstimationMap([series], history, 'monthly')]).toEqual([['2024-06', 5]]);
  expect([...buildEstimationMap([], history, 'daily')]).toEqual([['06-01', 7]]);
  expect(historyPoints([series], history, 'monthly')).toEqual([]);
});

test('a charge item stands in its own months, though another one is older', () => {
  const series = [
    { groupName: 'Hours', timestamps: ['2024-02', '2024-03'], values: [2, 3] },
    { groupName: 'Traffic', timestamps: ['2024-01', '2024-03'], values: [10, 30] },
  ];
  expect(historyPoints(series, [], 'monthly').map(({ ts, values }) => [ts, ...values])).toEqual([
    ['2024-01', 0, 10],
    ['2024-02', 2, 0],
    ['2024-03', 3, 30],
  ]);
});

test('the lines of an item that was not invoiced are left out, whatever was paid', () => {
  const lines = flattenChargeItemElements([item('free', 0.005, 30), item('charged', 0.006), item('refunded', -5)]);
  expect(lines.map(({ name }) => name)).toEqual(['charged', 'refunded']);
});
