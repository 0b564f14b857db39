import { beforeAll, expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import { source } from '../panelFixtures.ts';
import { createNewPanel } from '../DashboardPanel.ts';
import { computeAutoTitle, otherThanTitled, shownTitle } from './computeAutoTitle.ts';

beforeAll(() => i18n.changeLanguage('en'));

const cdn = { serviceName: 'CDN', chargeItemName: 'Traffic' };

test.each<[string, string, Partial<PanelDataSource>]>([
  ['All accounts · Total (no breakdown)', '', { type: 'pBills' }],
  ['All accounts · By cloud vendor', '', { type: 'pBills', groupBy: 'provider' }],
  ['Cost allocation (organization) · By cost center', '', { type: 'dBills', groupBy: 'unit' }],
  ['prod-main · Account total cost · Invoice (billed)', 'prod-main', { metric: 'invoice', groupBy: 'region' }],
  ['', '', {}],
  ['prod-main · CDN · Payment (cash)', 'prod-main', { type: 'chargeItemBills', ...cdn }],
  ['prod-main · CDN · Traffic', 'prod-main', { type: 'chargeItemUsage', ...cdn }],
  ['', 'prod-main', { type: 'chargeItemUsage', serviceName: 'CDN', chargeItemName: '' }],
  ['prod-main · CDN · Usage', 'prod-main', { type: 'chargeItemUsageGroup', ...cdn }],
])('a panel is titled "%s"', (title, account, fields) => {
  expect(computeAutoTitle(i18n.getFixedT('en', 'bills'), account, source(fields))).toBe(title);
});

test('a panel goes by the new name of its account, unless somebody has named it', () => {
  const t = i18n.getFixedT('en', 'bills');
  const title = 'Alt · Gesamtkosten · Zahlung';
  const panel = { ...createNewPanel(1, []), title, dataSource: source({ accountId: 'a1' }) };
  expect(shownTitle(t, panel, 'Alt')).toBe(title);
  expect(shownTitle(t, panel, 'New')).toBe('New · Account total cost · Payment (cash)');
  const longer = { ...panel, title: 'New (test) · Gesamtkosten · Zahlung' };
  expect(shownTitle(t, longer, 'New')).toBe('New · Account total cost · Payment (cash)');
  expect(shownTitle(t, { ...panel, titleAuto: false }, 'New')).toBe(title);
  expect(shownTitle(t, { ...panel, dataSource: source({ accountId: 'a1', type: 'pBills' }) }, 'New')).toBe(title);
});

test.each<[string, Partial<PanelDataSource>, string[]]>([
  ['Shop · Total cost', { accountId: 'a1' }, []],
  ['Shop · Total cost', { accountId: 'a2' }, ['Shop (test)']],
  ['Shop (test) · Total cost', { accountId: 'a2' }, []],
  ['Shop · Total cost', { accountId: 'a1', type: 'pBills' }, ['All accounts']],
  ['My costs', { accountId: 'a2' }, []],
  ['CDN · Usage', { accountId: 'a1', type: 'chargeItemUsageGroup', serviceName: 'CDN' }, []],
  ['CDN · Usage', { accountId: 'a1', type: 'chargeItemUsageGroup', serviceName: 'VM' }, ['VM']],
  ['S3 Glacier · Usage', { accountId: 'a1', type: 'chargeItemUsageGroup', serviceName: 'S3' }, ['S3']],
  ['CDN · Cost share', { accountId: 'a1', serviceName: 'CDN' }, ['Account total cost']],
])('a panel called "%s" that shows %o is said to show %o', (title, fields, shown) => {
  const panel = { ...createNewPanel(1, []), title, titleAuto: false, dataSource: source(fields) };
  const accounts = [
    { id: 'a1', name: 'Shop' },
    { id: 'a2', name: 'Shop (test)' },
  ];
  expect(otherThanTitled(i18n.getFixedT('en', 'bills'), panel, accounts, false)).toEqual(shown);
});

test.each<[string, Partial<PanelDataSource>, string[]]>([
  ['Total cost of all accounts', { type: 'pBills' }, []],
  ['Total cost of all accounts', { accountId: 'a1' }, ['Shop']],
  ['Shop in March', { accountId: 'a1' }, []],
  ['Allocated cost', { type: 'pBills' }, ['All accounts']],
])('beside panels of other costs one called "%s" that shows %o is said to show %o', (title, fields, shown) => {
  const panel = { ...createNewPanel(1, []), title, titleAuto: false, dataSource: source(fields) };
  const accounts = [{ id: 'a1', name: 'Shop' }];
  expect(otherThanTitled(i18n.getFixedT('en', 'bills'), panel, accounts, true)).toEqual(shown);
});
