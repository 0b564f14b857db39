/*
 * Checks the filters built for the resources behind an anomaly, and the fallback for default
 * groupings that name no key.
 */
import { expect, test } from 'vitest';
import { buildAnomalySubRBillIncludes, ownGroupBy } from './billFilters.ts';

test('the resources behind an anomalous tag value are found by the value and its dimensions', () => {
  const dimList = [{ groupBy: 'region', groupKey: { key: 'A', desc: '' } }];
  const group = { groupKey: { key: 'web', desc: '' }, dimList };
  const service = { key: 'service', values: ['ecs'] };
  const other = { key: 'env', values: ['prod'] };
  const dimensions = [service, { key: 'region', values: ['A'] }];
  // The tag from the group-by wins: `other` is passed as the filter tag, yet `env` must not appear
  // in the result.
  expect(buildAnomalySubRBillIncludes('tag::team', group, [service], other)).toEqual({
    dimensions,
    tag: { key: 'team', values: ['web'] },
  });
  // For a plain dimension the group's own key "web" goes unused; only `dimList` narrows the
  // result.
  expect(buildAnomalySubRBillIncludes('region', group, [service])).toEqual({ dimensions });
});

test.each([
  { defaultGroupBy: 'region', is: 'region' },
  { defaultGroupBy: 'vtag::team', is: 'vtag::team' },
  { defaultGroupBy: 'tag', is: '' },
  { defaultGroupBy: 'vtag', is: '' },
])('an account whose default grouping is "$defaultGroupBy" is grouped by "$is"', ({ is, ...account }) =>
  expect(ownGroupBy(account)).toBe(is),
);
