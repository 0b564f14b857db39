import { expect, test } from 'vitest';
import type { AnomalyAnswer, AnomalyDay } from '#common/billRecords.ts';
import { defaultParams } from '#common/defaultParams.ts';
import { getIgnoredReason } from './anomalyRange.ts';
import { normalizeAnomalySummary } from './anomalySummary.ts';
import { buildAnomalyExtData } from './buildAnomalyExtData.ts';

test('what the engine leaves out of a summary is filled in', () => {
  expect(normalizeAnomalySummary()).toMatchObject({
    currency: 'USD',
    onDemand: { anomalyCountPayment: 0, algoParams: { sensitivity: 100, minThreshold: 10 } },
    subscription: { anomalyCountInvoice: 0, algoParams: { windowSize: 90 } },
  });
  const { onDemand } = normalizeAnomalySummary({ onDemand: { algoParams: { minThreshold: 50 } } });
  expect(onDemand.algoParams).toEqual({ ...defaultParams.onDemand, minThreshold: 50 });
});

test('buckets are the whole scope and then every group, as the engine orders them', () => {
  const day = { timestamp: '2026-03-01', noData: true, anomaly: {}, groupKey: {}, resourceCount: 3 } as AnomalyDay;
  const answer: AnomalyAnswer = {
    groups: [{ groupKey: { key: 'b', desc: '' }, anomalies: [day] }, { groupKey: { key: 'a', desc: '' } }],
  };
  const buckets = buildAnomalyExtData('service', answer);
  expect(buckets.map(({ groupKey }) => groupKey.key)).toEqual(['All Groups(service)', 'b', 'a']);
  expect(buckets[1]!.anomalies).toEqual([{ anomaly: {}, bill: { timestamp: '2026-03-01', noData: true } }]);
  expect(buildAnomalyExtData('total', answer)).toHaveLength(1);
});

const defaults = defaultParams.onDemand;

test.each([
  { curr: 10, prev: 0, reason: 'min' },
  { curr: 35, prev: 10, reason: 'minIncrease' },
  { curr: 39.996, prev: 10, reason: 'other' },
  { curr: 45, prev: 45, reason: 'other' },
  { curr: 20, prev: 25, reason: 'decrease' },
  { curr: 20, prev: 25, params: { allowDecrease: true }, reason: 'other' },
  { curr: 5, prev: 0, params: { useSubscriptionAlgo: true }, reason: 'other' },
  { curr: 5, prev: 0, chargeType: 'subscription' as const, reason: 'other' },
])('$prev, then $curr: left out for "$reason"', ({ curr, prev, params, chargeType = 'onDemand' as const, reason }) => {
  expect(getIgnoredReason({ curr, prev }, chargeType, { ...defaults, ...params })).toBe(reason);
});
