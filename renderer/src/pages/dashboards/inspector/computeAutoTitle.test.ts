/*
 * Checks the automatic title for each kind of data, with the real English texts. An empty title is
 * expected where a part is missing, such as the account name or the charge item.
 */
import { beforeAll, expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import { source } from '../panelFixtures.ts';
import { computeAutoTitle } from './computeAutoTitle.ts';

beforeAll(() => i18n.changeLanguage('en'));

const cdn = { serviceName: 'CDN', chargeItemName: 'Traffic' };

// Each row holds the title, the account name and the fields. The title comes first because the
// test's name prints it. The rows for all accounts and for organisations have no account name, as
// their titles don't use one.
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
