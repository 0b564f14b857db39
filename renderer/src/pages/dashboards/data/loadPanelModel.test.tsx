import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { abill, group, money, pbill, uaccount, ubill } from '#common/billFixtures.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { DashboardService } from '#page/api/DashboardService.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import { source } from '../panelFixtures.ts';
import { toCategories } from './foldSeries.ts';
import { loadPanelModel } from './loadPanelModel.ts';

beforeAll(() => i18n.changeLanguage('en'));
afterEach(() => void vi.useRealTimers());

const december = { granularity: 'daily', from: '2026-12-01', to: '2026-12-02', toCurrency: 'USD' } as const;

let currency = 0;
/** Bills are kept for a while: each load asks in a currency of its own. */
const anew = () => ({ ...december, toCurrency: `X${String.fromCodePoint(65 + currency++)}X` });

const bills = (list: unknown[]) => fakeEngine(() => success({ dataPlane: { bills: list } }));

const shop = abill('2026-12-01', [group('CDN', 3), group('VM', 5)]);
const archive = abill('2026-12-01', [group('VM', 1)], { id: 'a2', type: 'GCP' });
const organisation = ubill('2026-12-01', 'root', 9, {
  children: [
    // An engine may list the whole among its parts.
    ubill('2026-12-01', 'root', 9, { shortName: '/' }),
    ubill('2026-12-01', 'u1', 4, { shortName: 'Sales' }),
    ubill('2026-12-01', 'u2', 5, { shortName: 'IT' }),
  ],
  billByAccount: [uaccount('a1', 9, { accountName: 'Shop', groups: [group('VM', 9)] })],
});

test.each<[string, Partial<PanelDataSource>, unknown[], Record<string, number>]>([
  ['undivided', { type: 'pBills' }, [pbill('2026-12-01', [shop, archive])], { total: 9 }],
  ['accounts of one name', { type: 'pBills', groupBy: 'account' }, [pbill('2026-12-01', [shop, archive])], { Shop: 9 }],
  [
    'providers',
    { type: 'pBills', groupBy: 'provider' },
    [pbill('2026-12-01', [shop, archive])],
    { AWS: 8, 'Google Cloud': 1 },
  ],
  ['services', { type: 'pBills', groupBy: 'service' }, [pbill('2026-12-01', [shop, archive])], { VM: 6, CDN: 3 }],
  ['cost centres', { type: 'dBills', domainId: 'd', groupBy: 'unit' }, [organisation], { IT: 5, Sales: 4 }],
  ['allocated accounts', { type: 'dBills', domainId: 'd', groupBy: 'account' }, [organisation], { Shop: 9 }],
  ['allocated services', { type: 'dBills', domainId: 'd', groupBy: 'service' }, [organisation], { VM: 9 }],
  ['an account', { accountId: 'a1', groupBy: 'service', metric: 'invoice' }, [shop], { VM: 7.5, CDN: 4.5 }],
  [
    'what cancels out',
    { accountId: 'a1', groupBy: 'service' },
    [
      abill('2026-12-02', [group('VM', -0.3), group('CDN', 1)]),
      abill('2026-12-01', [group('VM', 0.1), group('VM', 0.2)]),
    ],
    { CDN: 0 },
  ],
])('a bill is divided into its parts, largest first: %s', async (_, fields, list, first) => {
  bills(list);
  const { series, rows } = await loadPanelModel(source(fields), anew());
  expect(series).toEqual(Object.keys(first));
  expect(rows[0]).toEqual({ timestamp: '2026-12-01', values: Object.values(first) });
});

test('converted amounts that are no whole cents add up to what the bill says', async () => {
  bills(['01', '02', '03'].map(day => abill(`2026-12-${day}`, [group('VM', 1.0049)])));
  const model = await loadPanelModel(source({ accountId: 'a1', groupBy: 'service' }), anew());
  expect(toCategories(model, 'Others')[0]?.value.toFixed(2)).toBe('3.01');
});

test.each([
  { granularity: 'daily', asked: ['daily total', 'daily service', 'daily region'] },
  { granularity: 'monthly', asked: ['monthly total', 'monthly service', 'monthly region'] },
] as const)('panels of all accounts share their $granularity bills: $asked', async ({ granularity, asked }) => {
  const engine = bills([pbill('2026-12-01', [shop])]);
  const range = { ...anew(), from: '2026-12-01', to: '2026-12-31', granularity };
  const panels = [undefined, 'total', 'account', 'provider', 'service', 'region'];
  await Promise.all(panels.map(groupBy => loadPanelModel(source({ type: 'pBills', groupBy }), range)));
  const questions = engine.requests.map(({ body }) => body as { granularity: string; groupBy: string });
  expect(questions.map(question => `${question.granularity} ${question.groupBy}`)).toEqual(asked);
});

test('a bill is read anew once anything was changed or synced, but not because a dashboard was stored', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const range = anew();
  const load = async () => {
    const model = await loadPanelModel(source({ accountId: 'a1' }), range);
    return model.rows[0]?.values[0];
  };
  const bill = (payment: number) => bills([abill('2026-12-01', [group('VM', payment)])]);
  bill(1);
  expect(await load()).toBe(1);
  bill(2);
  await DashboardService.deleteDashboard('d1');
  vi.advanceTimersByTime(19_000);
  expect(await load()).toBe(1);
  await BillsService.deleteDomain('d1');
  expect(await load()).toBe(2);
  bill(3);
  vi.advanceTimersByTime(20_000);
  expect(await load()).toBe(3);
  // A failure is not kept, nor is what another user has read.
  fakeEngine(() => ({ status: 500 }));
  vi.advanceTimersByTime(20_000);
  await expect(load()).rejects.toThrow();
  bill(4);
  expect(await load()).toBe(4);
  bill(5);
  queryClient.clear();
  expect(await load()).toBe(5);
});

test('what is not posted yet is a gap, not a cost of nothing', async () => {
  const late = (day: string) => abill(day, [group('VM', 0)], { id: 'a2', name: 'Archive', noData: true });
  const days = [
    pbill('2026-12-01', [shop, abill('2026-12-01', [group('DB', 1)], { id: 'a2', name: 'Archive' })]),
    pbill('2026-12-02', [abill('2026-12-02', [group('VM', 5)]), late('2026-12-02')]),
    pbill('2026-12-03', [late('2026-12-03')], { noData: true }),
  ];
  bills(days);
  const range = anew();
  const valuesBy = async (groupBy: string) =>
    (await loadPanelModel(source({ type: 'pBills', groupBy }), range)).rows.map(({ values }) => values);
  expect(await valuesBy('account')).toEqual([
    [8, 1],
    [5, undefined],
  ]);
  expect(await valuesBy('service')).toEqual([
    [5, 3, 1],
    [5, 0, 0],
  ]);
  expect(await valuesBy('total')).toEqual([[9], [5]]);
});

const item = (name: string, payment: number, used?: number) => ({
  name,
  bill: { ...money(payment), currency: 'EUR' },
  ...(used !== undefined && { usageSum: [{ unit: 'GB', curr: used, prev: 0, est: 0 }] }),
});
const service = (timestamp: string, ...chargeItemList: unknown[]) => ({
  timestamp,
  byService: [{ serviceName: 'CDN', chargeItemList }, { serviceName: 'Other' }],
});

test('the days of a month that is cut are added up in their month', async () => {
  const engine = fakeEngine(({ body }) => {
    const { granularity, timePeriod } = body as { granularity: string; timePeriod: { start: string } };
    if (granularity === 'monthly') return success({ usageList: [service('2024-11', item('Traffic', 8, 7))] });
    return success({
      usageList:
        timePeriod.start === '2024-10-31'
          ? [service('2024-10-31', item('Traffic', 1, 2), item('Requests', 0))]
          : [service('2025-02-01', item('Traffic', 2, 0.1)), service('2025-02-07', item('Traffic', 3, 0.2))],
    });
  });
  const range = { granularity: 'monthly', from: '2024-10-31', to: '2025-02-07', toCurrency: 'USD' } as const;
  const cdn = { accountId: 'a1', serviceName: 'CDN', rbacAccessId: 'rta-1' };

  const cost = await loadPanelModel(source({ type: 'chargeItemBills', ...cdn }), range);
  expect(cost.series).toEqual(['Traffic', 'Requests']);
  expect(cost.currency).toBe('EUR');
  expect(cost.rows.map(({ timestamp, values }) => [timestamp, ...values])).toEqual([
    ['2024-10', 1, 0],
    ['2024-11', 8, 0],
    ['2024-12', 0, 0],
    ['2025-01', 0, 0],
    ['2025-02', 5, 0],
  ]);
  const usageRequests = engine.requests.filter(({ path }) => path.endsWith('/usage'));
  expect(usageRequests).toHaveLength(3);
  expect(usageRequests[0]).toMatchObject({
    headers: { 'X-Rbac-Access-ID': 'rta-1' },
    body: { includes: { dimensions: [{ key: 'service', values: ['CDN'] }] } },
  });

  const usage = (chargeItemName: string) =>
    loadPanelModel(source({ type: 'chargeItemUsage', ...cdn, chargeItemName }), range);
  const traffic = await usage('Traffic');
  expect(traffic).toMatchObject({ series: ['Traffic'], unit: 'GB', usageMode: true });
  expect(traffic.rows.map(({ values }) => values[0])).toEqual([2, 7, 0, 0, 0.3]);
  expect((await usage('')).series).toEqual([]);
});
