import { expect, test } from 'vitest';
import { currentMonthKey, defaultPeriodKey, parsePeriod } from '#common/period.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { getDefaultCurrency } from '#page/config/currency.ts';
import { ownDomainOf } from '../scope/homeScope.ts';
import { billBeside, commonCurrency, contextFor, handoffOf, keptScope } from './contextFor.ts';

const organisation: ViewContext = {
  browser: 'DBILL',
  scope: 'Retail',
  scopeId: 'd1',
  accessId: 'share',
  period: '2026-11',
  view: 'Monthly bill',
  groupBy: 'service',
  filters: ['Region: eu'],
  ruleset: 'By team',
  rulesetId: 'r1',
  currency: 'EUR',
};

test('each mode sends what it says, and nothing of what it leaves out', () => {
  expect(contextFor('view', organisation, 'All')).toEqual(organisation);
  expect(contextFor('scope', organisation, 'All')).toEqual({
    browser: 'DBILL',
    scope: 'Retail',
    scopeId: 'd1',
    accessId: 'share',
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
  // All accounts aren't shown in the currency of one of them.
  const account: ViewContext = { browser: 'ABILL', scope: 'Shop', currency: 'JPY' };
  expect(contextFor('all', account, 'All')?.currency).toBe(getDefaultCurrency());
  expect([account, organisation].map(commonCurrency)).toEqual([getDefaultCurrency(), 'EUR']);
  expect(contextFor('none', organisation, 'All')).toBeUndefined();
  expect(contextFor('all', undefined, 'All')).toBeUndefined();
});

test.each([
  [
    'an organisation',
    organisation,
    { kind: 'domain', id: 'd1', name: 'Retail', accessId: 'share', period: '2026-11', from: 'bills' },
  ],
  [
    'a cost centre',
    {
      ...organisation,
      scope: '/Web',
      scopeId: 'u1',
      organisation: 'Retail',
      organisationId: 'd1',
      accessId: undefined,
    },
    { kind: 'domain', id: 'u1', name: '/Web', domainId: 'd1', period: '2026-11', from: 'bills' },
  ],
  [
    'an account over a range',
    { browser: 'ABILL', scope: 'Shop', scopeId: 'a1', provider: 'AWS', period: '2025-01 ~ 2025-03', currency: 'USD' },
    { kind: 'account', id: 'a1', name: 'Shop', provider: 'AWS', period: '', from: 'bills' },
  ],
  [
    'the AI usage of one of all accounts',
    { browser: 'PBILL', scope: 'Bots', scopeId: 'a2', period: '2026-11-01 ~ 2026-11-30', currency: 'USD' },
    { kind: 'account', id: 'a2', name: 'Bots', period: '2026-11', from: 'bills' },
  ],
  ['no page', undefined, { kind: 'all', period: '', from: 'bills' }],
] as const)("%s is handed to the agent's page", (_case, context, scope) => expect(handoffOf(context)).toEqual(scope));

test.each([
  ['2026-07-01 ~ 2026-09-30', '2026-07-01~2026-09-30'],
  ['2026-12-01 ~ 2026-12-31', '2026-12'],
  ['2026-W52', '2026-W52'],
  ['2026-11', '2026-11'],
  ['no period', ''],
  [undefined, ''],
])('a conversation about %s goes on about that', (period, kept) =>
  expect(keptScope({ ...organisation, period }).period).toBe(kept),
);

test.each([
  ['an own organisation', { accessId: undefined }, 'd1'],
  ['a cost centre', { accessId: undefined, scopeId: 'u1', organisationId: 'd1' }, 'd1'],
  ['what a colleague shares', {}, undefined],
])('beside the bill of %s cost centres are proposed there, or nowhere', (_case, view, domainId) =>
  expect(ownDomainOf(keptScope({ ...organisation, ...view }))).toBe(domainId),
);

const daysOf = (key: string) => `?start=${parsePeriod(key).start}&end=${parsePeriod(key).end}`;

test.each([
  [
    '/bills/account/acc-1?tab=anomaly&period=2026-W51&grant=share-1',
    '/bills/account/acc-1?start=2026-12-14&end=2026-12-20&accessId=share-1',
  ],
  [
    `/anomaly/account/acc-1?period=2026-11&dims=${encodeURIComponent('[{"key":"region","values":["eu"]}]')}`,
    '/bills/account/acc-1?start=2026-11-01&end=2026-11-30&filters=[{"key":"region","values":["eu"]}]',
  ],
  [
    '/bills/accounts?tab=dashboard&acct=acc-1&service=CDN&period=2026-11',
    '/bills/account/acc-1?start=2026-11-01&end=2026-11-30&filters=[{"key":"service","values":["CDN"]}]',
  ],
  ['/bills/accounts?tab=dashboard&service=CDN', undefined],
  // The overview leaves the explorer's filters in the address.
  [
    `/bills/account/acc-1?period=2026-11&dims=${encodeURIComponent('[{"key":"region","values":["eu"]}]')}`,
    '/bills/account/acc-1?start=2026-11-01&end=2026-11-30',
  ],
  ['/anomaly/domain/d1/unit/u1', `/bills/domain/d1/unit/u1${daysOf(defaultPeriodKey())}`],
  ['/', `/bills/accounts${daysOf(currentMonthKey())}`],
  ['/budgets', undefined],
  ['/browser?url=/bills/accounts', undefined],
])('beside %s, which tells nothing of itself, a question is about %s', (path, bill) => {
  expect(billBeside(path)).toBe(bill);
});
