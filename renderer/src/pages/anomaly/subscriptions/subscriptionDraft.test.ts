import { expect, test } from 'vitest';
import { draftOf, hasFilters, subscriptionRequest, tagFilterFor } from './subscriptionDraft.ts';

const env = { key: 'env', values: ['prod'] };

test.each([
  { groupBy: 'service', filter: env, is: env },
  { groupBy: 'tag::env', filter: env, is: env },
  { groupBy: 'tag::team', filter: env, is: { key: 'team', values: [] } },
  { groupBy: 'tag::team', filter: null, is: { key: 'team', values: [] } },
])('monitored by $groupBy, a filter of $filter.key lets through $is', ({ groupBy, filter, is }) => {
  expect(tagFilterFor(groupBy, filter)).toEqual(is);
});

test.each([
  { groupBy: 'tag::team', narrows: false },
  { groupBy: 'tag::env', narrows: true },
  { groupBy: 'service', narrows: true },
])('what the form says of its filters, monitored by $groupBy, is what it sends', ({ groupBy, narrows }) => {
  expect(hasFilters({ groupBy, filterDimensions: [], filterTags: env })).toBe(narrows);
});

test('what an older subscription lacks is filled in as the list shows it', () => {
  const draft = draftOf({ id: 's1', title: '', webhook: null }, 'EUR');
  expect(subscriptionRequest(draft)).toMatchObject({
    title: '',
    groupBy: 'service',
    billType: 'invoice',
    toCurrency: 'EUR',
    checkAllGroups: false,
    includes: { dimensions: [] },
  });
});
