/*
 * Pins down what each mode keeps of a view, and how a context is reduced to the scope that the
 * agent's own page takes over.
 */
import { expect, test } from 'vitest';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { contextFor, handoffOf } from './contextFor.ts';

/**
 * Has every field that a mode might drop, so one that slips through shows up in the comparisons.
 */
const organisation: ViewContext = {
  browser: 'DBILL',
  scope: 'Retail',
  scopeId: 'd1',
  period: '2026-11',
  view: 'Monthly bill',
  groupBy: 'service',
  filters: ['Region: eu'],
  ruleset: 'By team',
  rulesetId: 'r1',
  currency: 'EUR',
};

// "scope" loses view, grouping and filters. "all" also loses the organisation with its ruleset and
// turns to another `browser`, but keeps period and currency. Without a view there is nothing to
// widen, so "all" gives undefined too.
test('each mode sends what it says, and nothing of what it leaves out', () => {
  expect(contextFor('view', organisation, 'All')).toEqual(organisation);
  expect(contextFor('scope', organisation, 'All')).toEqual({
    browser: 'DBILL',
    scope: 'Retail',
    scopeId: 'd1',
    period: '2026-11',
    ruleset: 'By team',
    rulesetId: 'r1',
    currency: 'EUR',
  });
  expect(contextFor('all', organisation, 'All')).toEqual({
    browser: 'PBILL',
    scope: 'All',
    period: '2026-11',
    currency: 'EUR',
  });
  expect(contextFor('none', organisation, 'All')).toBeUndefined();
  expect(contextFor('all', undefined, 'All')).toBeUndefined();
});

// A single month is handed over as it is, while a range such as "2025-01 ~ 2025-03" becomes an
// empty period. Without a context the scope is "all".
test.each([
  ['an organisation', organisation, { kind: 'domain', id: 'd1', name: 'Retail', period: '2026-11', from: 'bills' }],
  [
    'an account over a range',
    { browser: 'ABILL', scope: 'Shop', scopeId: 'a1', provider: 'AWS', period: '2025-01 ~ 2025-03', currency: 'USD' },
    { kind: 'account', id: 'a1', name: 'Shop', provider: 'AWS', period: '', from: 'bills' },
  ],
  ['no page', undefined, { kind: 'all', period: '', from: 'bills' }],
] as const)("%s is handed to the agent's page", (_case, context, scope) => expect(handoffOf(context)).toEqual(scope));
