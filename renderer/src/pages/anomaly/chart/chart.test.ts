import { describe, expect, test } from 'vitest';
import type { Amount, AnomalyRange } from '#common/billRecords.ts';
import { normalizeAnomalySummary, withoutThresholds } from '../days/anomalySummary.ts';
import type { AnomalyEntry, AnomalyExtData } from '../days/buildAnomalyExtData.ts';
import { amountDomain, amountTicks, anomalyPoints, dayTicks } from './anomalyPoints.ts';
import { deviationOf } from './AnomalyTooltip.tsx';

const amount = (value: number): Amount => ({ total: value, onDemand: value, subscription: value, overridden: false });

function entry(day: number, range: Partial<AnomalyRange> | null): AnomalyEntry {
  const full = { isAnomaly: false, skipped: false, curr: 0, prev: 0, expected: 0, upper: 0, lower: 0, ...range };
  const ranges = { onDemand: { range: full }, subscription: { range: full } };
  const money = { curr: amount(full.curr), prev: amount(full.prev), est: amount(0) };
  return {
    anomaly: { payment: ranges, invoice: ranges },
    bill: {
      timestamp: `2026-03-${String(day).padStart(2, '0')}`,
      granularity: 'daily',
      currency: 'USD',
      noData: range === null,
      payment: money,
      invoice: money,
      coupon: amount(0),
    },
  };
}

const bucket = (anomalies: AnomalyEntry[], algoParams = {}): Pick<AnomalyExtData, 'anomalies' | 'summary'> => ({
  anomalies,
  summary: normalizeAnomalySummary({ subscription: { algoParams } }),
});

describe('the points of the chart', () => {
  test('leave out days without data at both ends, and keep them as gaps in between', () => {
    const days = [null, { curr: 5, upper: 9 }, null, { curr: 6, upper: 9 }, null].map((range, day) =>
      entry(day + 1, range),
    );
    const points = anomalyPoints(bucket(days), 'onDemand', 'payment');
    expect(points.map(({ time, value, band }) => [time.slice(8), value, band])).toEqual([
      ['02', 5, [0, 9]],
      ['03', null, null],
      ['04', 6, [0, 9]],
    ]);
  });

  test.each([
    { case: 'skipped without bounds', range: { skipped: true, curr: 50 }, band: null, ignored: false, reason: null },
    {
      case: 'skipped with a band',
      range: { skipped: true, curr: 8, upper: 5 },
      band: [0, 5],
      ignored: true,
      reason: 'min',
    },
    { case: 'flagged', range: { isAnomaly: true, curr: 80, upper: 5 }, band: [0, 5], ignored: false, reason: null },
  ])('a day that is $case', ({ range, band, ignored, reason }) => {
    const [point] = anomalyPoints(bucket([entry(1, range)]), 'onDemand', 'payment');
    expect(point).toMatchObject({ band, ignored, ignoredReason: reason });
  });
});

test.each([
  { days: 31, ticks: ['01', '07', '13', '19', '25', '31'] },
  { days: 2, ticks: ['01', '02'] },
  { days: 1, ticks: ['01'] },
])('$days days have $ticks.length ticks', ({ days, ticks }) => {
  const entries = Array.from({ length: days }, (_, index) => entry(index + 1, { curr: 1 }));
  const points = anomalyPoints(bucket(entries), 'onDemand', 'payment');
  expect(dayTicks(points).map(day => day.slice(8))).toEqual(ticks);
});

test.each([
  { case: 'nothing to draw, up to the threshold', amounts: [], chargeType: 'onDemand', domain: [0, 12] },
  { case: 'nothing at all', amounts: [], chargeType: 'subscription', domain: [0, 100] },
  { case: 'refunds', amounts: [-40, 50], chargeType: 'subscription', domain: [-44, 60] },
  { case: 'refunds alone', amounts: [-40], chargeType: 'subscription', domain: [-44, 100] },
  { case: 'a maximum', amounts: [100], chargeType: 'subscription', params: { max: 500 }, domain: [0, 600] },
] as const)('the axis has room for $case', ({ amounts, chargeType, domain, ...rest }) => {
  const data = bucket(
    amounts.map((curr, index) => entry(index + 1, { curr, skipped: true })),
    'params' in rest ? rest.params : {},
  );
  expect(amountDomain(anomalyPoints(data, chargeType, 'payment'), chargeType, data.summary)).toEqual(domain);
});

test('a foreign currency is measured by none of the thresholds', () => {
  const { anomalies, summary } = bucket([entry(1, { curr: 8, upper: 5, skipped: true })], { max: 500 });
  const foreign = { anomalies, summary: withoutThresholds(summary) };
  const points = anomalyPoints(foreign, 'onDemand', 'payment');
  expect(points[0]).toMatchObject({ ignored: true, ignoredReason: 'other' });
  expect(amountDomain(points, 'subscription', foreign.summary)).toEqual([0, 10]);
});

test('a deviation counts from the bound that was crossed', () => {
  expect(deviationOf({ value: 80, upper: 50, lower: 20 })).toBe(30);
  expect(deviationOf({ value: 5, upper: 50, lower: 20 })).toBe(-15);
  expect(deviationOf({ value: 5, upper: null, lower: null })).toBe(5);
});

test('amounts on the axis are round and evenly spread', () => {
  expect(amountTicks([0, 3025])).toEqual([0, 600, 1200, 1800, 2400, 3000]);
  expect(amountTicks([-44, 60])).toEqual([-40, -20, 0, 20, 40, 60]);
  expect(amountTicks([0, 12])).toEqual([0, 2, 4, 6, 8, 10, 12]);
});
