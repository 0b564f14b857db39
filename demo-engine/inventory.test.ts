import { afterAll, beforeAll, expect, test } from 'vitest';
import type { InventoryListRequest, InventoryServer, InventorySummaryItem } from '#common/inventoryRecords.ts';
import { startDemoEngine, type TestEngine } from './testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from './testing/startPostgres.ts';

let postgres: TestPostgres;
let engine: TestEngine;

beforeAll(async () => {
  postgres = await startPostgres();
  engine = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-03-18' });
  await engine.signIn();
});

afterAll(async () => {
  await engine?.stop();
  await postgres?.stop();
});

const path = '/v1/qan/prov/resources';

async function servers(
  request: Partial<InventoryListRequest> = {},
): Promise<{ rows: InventoryServer[]; total: number }> {
  const { data } = await engine.call('POST', `${path}/servers`, {
    paginator: { page: 1, pageSize: 1000 },
    globalFilter: '',
    columnFilters: [],
    ...request,
  });
  return { rows: data.servers, total: data.total };
}

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);

test('a server costs what the bill of its account says', async () => {
  const { rows } = await servers({ columnFilters: [{ id: 'account', value: ['Larkfield Shop'] }] });
  const { data } = await engine.call('POST', '/v1/qan/prov/account/acc-aws-shop/list-resource-bill-range-summary', {
    timePeriod: { start: '2026-03', end: '2026-03' },
    includes: { dimensions: [{ key: 'service', values: ['Amazon EC2'] }] },
    limit: 1000,
  });
  const billed = data.summaries.map((each: { payment: { curr: { total: number } } }) => each.payment.curr.total);
  expect(rows.length).toBeGreaterThan(50);
  expect(sum(rows.map(row => row.monthPayment ?? 0))).toBeCloseTo(sum(billed), 2);

  const { data: detail } = await engine.call('POST', `${path}/servers/detail`, { id: rows[0]!.id });
  expect(detail.cost.payment).toBeCloseTo(rows[0]!.monthPayment!, 2);
});

test('the summary adds up what the lists hold', async () => {
  const [{ data }, { total }] = await Promise.all([engine.call('GET', `${path}/summary`), servers()]);
  const summary: InventorySummaryItem[] = data.summary;
  expect(summary.map(({ category }) => category)).toEqual(['compute', 'block', 'oss', 'db', 'lb', 'net', 'nat']);
  expect(summary[0]).toMatchObject({ count: total, currency: 'USD' });
});

test('a list is searched, filtered, sorted and cut into pages', async () => {
  const found = await servers({
    paginator: { page: 2, pageSize: 3 },
    sort: { column: 'monthPayment', desc: false },
    globalFilter: ' Checkout',
    columnFilters: [
      { id: 'region', value: ['Europe (Frankfurt)', 'nowhere'] },
      { id: 'flags', value: [] },
    ],
  });
  expect(found.total).toBe(10);
  const amounts = found.rows.map(row => row.monthPayment!);
  expect(amounts).toHaveLength(3);
  expect(amounts).toEqual(amounts.toSorted((one, other) => one - other));

  const refused = await engine.call('POST', `${path}/servers`, {
    paginator: { page: 1, pageSize: 3 },
    globalFilter: '',
    columnFilters: [{ id: 'constructor', value: ['x'] }],
  });
  expect(refused).toMatchObject({ status: 400, error: { message: 'Unknown column "constructor"' } });
});

test('the course of a metric peaks where its figure says', async () => {
  const { rows } = await servers();
  const { accountId, mrn, metrics } = rows.find(({ active }) => active)!;
  const request = { mrn, id: 'cpuUtil', timePeriod: { start: '2026-03-11', end: '2026-03-18' } };
  const { data } = await engine.call('POST', `/v1/qan/prov/account/${accountId}/resource/metrics/v2`, request);
  const [series] = data.set.metricsList;
  expect(series.timestamps).toHaveLength(series.values.length);
  expect(Math.max(...series.values)).toBe(metrics!['cpuUtil']!.max);
});

test.each([
  { product: 'databases', flag: 'memHigh', count: 'highMemCount' },
  { product: 'databases', flag: 'stopped', count: 'stoppedCount' },
  { product: 'eips', flag: 'idleEip', count: 'idleEipCount' },
  { product: 'nats', flag: 'idleNat', count: 'idleEipCount' },
])('as many $product are $flag as the list then shows', async ({ product, flag, count }) => {
  const { data: stats } = await engine.call('GET', `${path}/${product}/stats`);
  const { data: list } = await engine.call('POST', `${path}/${product}`, {
    paginator: { page: 1, pageSize: 10 },
    globalFilter: '',
    columnFilters: [{ id: 'flags', value: [flag] }],
  });
  expect(list.total).toBeGreaterThan(0);
  expect(stats.signals[count]).toBe(list.total);
});
