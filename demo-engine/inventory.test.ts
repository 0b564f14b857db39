/*
 * Checks through the API that figures shown in different places agree with each other. One
 * database filled from the sample cluster and one engine on top of it are started for all tests,
 * so every test looks at the same data. Some tests take a count or a cost from a stats or summary
 * call and compare it with what the resource lists give. Another adds up a server's bill from
 * three lists and compares it with the server's detail.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {
  InventoryDetail,
  InventoryServer,
  InventoryStats,
  InventorySummaryItem,
} from '#common/inventoryRecords.ts';
import { sampleCluster } from './testing/sampleCluster.ts';
import { startDemoEngine, type TestEngine } from './testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from './testing/startPostgres.ts';

let postgres: TestPostgres;
let engine: TestEngine;

beforeAll(async () => {
  const environment = { TESVO_DEMO_TODAY: '2026-03-18' };
  // The database must be up before the engine, which is started on it. Both get the same
  // environment, so that the sample data and the engine agree on the date.
  postgres = await startPostgres(await sampleCluster(environment));
  engine = await startDemoEngine(postgres, environment);
  await engine.signIn();
});

afterAll(async () => {
  // If the setup failed halfway, one or both of these are still undefined, hence the optional
  // calls.
  await engine?.stop();
  await postgres?.stop();
});

const path = '/v1/qan/prov/resources';
const first = { paginator: { page: 1, pageSize: 20 }, globalFilter: '', columnFilters: [] };

async function list(product: string, request: object = {}) {
  // The spread is shallow: a paginator in the request replaces the default one whole, so it has to
  // bring both its page and its size.
  const { data, error } = await engine.call('POST', `${path}/${product}`, { ...first, ...request });
  if (error) throw new Error(error.message);
  // The rows are under a different field for each product, so the first array in the answer is
  // taken.
  const rows = Object.values(data).find(Array.isArray) as InventoryServer[];
  return { rows, total: data.total as number };
}

test.each([
  { product: 'servers', columns: { type: 'spec', charge: 'chargeType', status: 'status', region: 'regionName' } },
  { product: 'disks', columns: { status: 'status', account: 'account' } },
  { product: 'oss', columns: { storageClass: 'storageClass', account: 'account' } },
])('$product: what a figure counts is what its filter finds', async ({ product, columns }) => {
  const stats: InventoryStats = (await engine.call('GET', `${path}/${product}/stats`)).data;
  expect((await list(product)).total).toBe(stats.total);
  // Keys are the names of distributions, values the ids of the columns to filter by, and the two
  // can differ, as with type and spec.
  for (const [dimension, id] of Object.entries(columns)) {
    const { label, value } = stats.distribution![dimension]![0]!;
    expect((await list(product, { columnFilters: [{ id, value: [label] }] })).total).toBe(value);
  }
});

test('what servers cost is compared with as many days of the month before, and told beside the whole of it', async () => {
  const { summary } = (await engine.call('GET', `${path}/summary`)).data as { summary: InventorySummaryItem[] };
  const stats: InventoryStats = (await engine.call('GET', `${path}/servers/stats`)).data;
  const { costPrev } = summary.find(({ category }) => category === 'compute')!;
  // On 18 March the summary compares with 1 to 18 February, while the stats hold all 28 days. 18 /
  // 28 is about 0.64, and one digit of precision allows a difference of less than 0.05, as days
  // don't all cost the same.
  expect(costPrev / stats.costPrev).toBeCloseTo(18 / 28, 1);
});

test('a server, its disks and its address each have their own bill, and together what the server costs', async () => {
  for (const name of ['shop-web-1', 'wms-11', 'shop-cn-burst-2']) {
    // The search may find other names that contain this one, so the exact alias is picked.
    const row = (await list('servers', { globalFilter: name })).rows.find(({ alias }) => alias === name)!;
    const { data } = await engine.call('POST', `${path}/servers/detail`, { id: row.id });
    const { totalCost, computeCost, diskCost, netCost, disks } = data as InventoryDetail;
    const parts = [computeCost, diskCost, netCost].reduce((sum, cost) => sum + (cost?.payment ?? 0), 0);
    expect(totalCost!.payment).toBeCloseTo(parts, 2);
    // Starts with the server's own bill. The loop adds that of each disk and address whose
    // attachedTo is its name.
    let billed = row.monthPayment!;
    for (const product of ['disks', 'eips']) {
      const { rows } = await list(product, { paginator: { page: 1, pageSize: 500 } });
      for (const each of rows) if ((each as { attachedTo?: string }).attachedTo === name) billed += each.monthPayment!;
    }
    expect(billed).toBeCloseTo(parts, 2);
    // Would fail if the list already counted disks or the address into the server's payment, which
    // the sum above would then count twice.
    expect(row.monthPayment).toBeLessThan(parts);
    expect(disks!.reduce((sum, { sizeGB = 0 }) => sum + sizeGB, 0)).toBe(row.totalDiskGB);
  }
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
  // Without this, a flag that nothing carries would pass as 0 equal to 0.
  expect(list.total).toBeGreaterThan(0);
  expect(stats.signals[count]).toBe(list.total);
});
