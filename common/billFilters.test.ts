import { expect, test } from 'vitest';
import { buildAnomalySubRBillIncludes, isAnomalyItem, ownGroupBy, toAnomalyBriefModel } from './billFilters.ts';
import { abill } from './billFixtures.ts';
import type { AnomalyDay, AnomalyRange } from './billRecords.ts';

const verdict = (isAnomaly: boolean) => ({ range: { isAnomaly } as AnomalyRange });
const dayWith = (onDemand: boolean, subscription: boolean): AnomalyDay => {
  const calm = { onDemand: verdict(false), subscription: verdict(false) };
  const payment = { onDemand: verdict(onDemand), subscription: verdict(subscription) };
  return { ...abill('2024-01-01', []), anomaly: { payment, invoice: calm } };
};

test('the resources behind an anomalous tag value are found by the value and its dimensions', () => {
  const dimList = [{ groupBy: 'region', groupKey: { key: 'A', desc: '' } }];
  const group = { groupKey: { key: 'web', desc: '' }, dimList };
  const service = { key: 'service', values: ['ecs'] };
  const other = { key: 'env', values: ['prod'] };
  const dimensions = [service, { key: 'region', values: ['A'] }];
  expect(buildAnomalySubRBillIncludes('tag::team', group, [service], other)).toEqual({
    dimensions,
    tag: { key: 'team', values: ['web'] },
  });
  expect(buildAnomalySubRBillIncludes('region', group, [service])).toEqual({ dimensions });
});

test('a day is flagged by either kind of payment', () => {
  const days = [dayWith(true, false), dayWith(false, true), dayWith(false, false)];
  expect(days.map(day => isAnomalyItem(day.anomaly))).toEqual([true, true, false]);
});

test('an anomaly answer without data gives nothing, one without anomalies an empty list', () => {
  expect(toAnomalyBriefModel({ data: {} })).toBeUndefined();
  expect(toAnomalyBriefModel({ data: { dataPlane: { anomalies: null } } })).toMatchObject({
    anomalies: [],
    groups: [],
  });
});

test.each([
  { defaultGroupBy: 'region', is: 'region' },
  { defaultGroupBy: 'vtag::team', is: 'vtag::team' },
  { defaultGroupBy: 'tag', is: '' },
  { defaultGroupBy: 'vtag', is: '' },
])('an account whose default grouping is "$defaultGroupBy" is grouped by "$is"', ({ is, ...account }) =>
  expect(ownGroupBy(account)).toBe(is),
);
