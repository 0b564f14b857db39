import pg from 'pg';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { ABill, BillGroup, UBill } from '#common/billRecords.ts';
import { firstBilled } from '#common/hadBill.ts';
import type {
  InventoryDetail,
  InventoryServer,
  InventoryStats,
  InventorySummaryItem,
} from '#common/inventoryRecords.ts';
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
const first = { paginator: { page: 1, pageSize: 20 }, globalFilter: '', columnFilters: [] };

async function list(product: string, request: object = {}) {
  const { data, error } = await engine.call('POST', `${path}/${product}`, { ...first, ...request });
  if (error) throw new Error(error.message);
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
  for (const [dimension, id] of Object.entries(columns)) {
    const { label, value } = stats.distribution![dimension]![0]!;
    expect((await list(product, { columnFilters: [{ id, value: [label] }] })).total).toBe(value);
  }
});

test('what servers cost is compared with as many days of the month before, and told beside the whole of it', async () => {
  const { summary } = (await engine.call('GET', `${path}/summary`)).data as { summary: InventorySummaryItem[] };
  const stats: InventoryStats = (await engine.call('GET', `${path}/servers/stats`)).data;
  const { costPrev } = summary.find(({ category }) => category === 'compute')!;
  expect(costPrev / stats.costPrev).toBeCloseTo(18 / 28, 1);
});

test.each(['2026-02', '2026-03'])('what was shut down still counts in what servers cost in %s', async month => {
  const services = ['Amazon EC2', 'Amazon EBS', 'Elastic Compute Service'];
  const query = {
    granularity: 'monthly',
    timePeriod: { start: month, end: month },
    groupBy: 'service',
    includes: { dimensions: [] },
    toCurrency: 'USD',
  };
  let billed = 0;
  for (const account of ['acc-aws-shop', 'acc-aws-staging', 'acc-ali-china']) {
    const { data } = await engine.call('POST', `/v1/qan/prov/account/${account}/bills`, query);
    for (const { groupKey, payment } of data.dataPlane.bills[0].groups as BillGroup[]) {
      if (services.includes(groupKey.key)) billed += payment.curr.total;
    }
  }
  let cost = 0;
  for (const product of ['servers', 'disks']) {
    const stats: InventoryStats = (await engine.call('GET', `${path}/${product}/stats`)).data;
    cost += month === '2026-03' ? stats.cost : stats.costPrev;
  }
  expect(cost).toBeCloseTo(billed, 0);
});

test.each([
  { product: 'oss', metric: 'outBytes', id: 'MeteringInternetSend', start: '2026-03-01' },
  { product: 'nats', metric: 'portAllocErr', id: 'ErrorPortAllocationCount', start: '2026-03-11' },
])('the course of $metric comes to the sum that stands beside it', async ({ product, metric, id, start }) => {
  const { rows } = await list(product);
  const { accountId, mrn, metrics } = rows.find(row => row.metrics?.[metric]?.sum)!;
  const body = { mrn, id, timePeriod: { start, end: '2026-03-18' } };
  const { data } = await engine.call('POST', `/v1/qan/prov/account/${accountId}/resource/metrics/v2`, body);
  const [{ values }] = (data.set as { metricsList: [{ values: number[] }] }).metricsList;
  expect(values.reduce((sum, value) => sum + value, 0) / metrics![metric]!.sum!).toBeCloseTo(1, 3);
});

test('a report on resources counts those that the lists have, of the accounts that they have', async () => {
  await engine.call('POST', '/v1/qan/notification/webhook/channel-platform/nf/nf-7715be/send');
  const sendings = (await engine.control('GET', '/sendings')) as { subject: string; text: string }[];
  const text = sendings.find(({ subject }) => subject === 'nf-7715be')!.text;
  let listed = 0;
  for (const product of ['servers', 'disks', 'oss', 'databases', 'loadbalancers', 'eips', 'nats']) {
    listed += (await list(product, { columnFilters: [{ id: 'account', value: ['Larkfield Shop'] }] })).total;
  }
  expect(text).toContain(`Larkfield Shop: ${listed}`);
});

test('a server, its disks and its address each have their own bill, and together what the server costs', async () => {
  for (const name of ['shop-web-1', 'wms-11', 'shop-cn-burst-2']) {
    const row = (await list('servers', { globalFilter: name })).rows.find(({ alias }) => alias === name)!;
    const { data } = await engine.call('POST', `${path}/servers/detail`, { id: row.id });
    const { totalCost, computeCost, diskCost, netCost, disks } = data as InventoryDetail;
    const parts = [computeCost, diskCost, netCost].reduce((sum, cost) => sum + (cost?.payment ?? 0), 0);
    expect(totalCost!.payment).toBeCloseTo(parts, 2);
    let billed = row.monthPayment!;
    for (const product of ['disks', 'eips']) {
      const { rows } = await list(product, { paginator: { page: 1, pageSize: 500 } });
      for (const each of rows) if ((each as { attachedTo?: string }).attachedTo === name) billed += each.monthPayment!;
    }
    expect(billed).toBeCloseTo(parts, 2);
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
  expect(list.total).toBeGreaterThan(0);
  expect(stats.signals[count]).toBe(list.total);
});

test('what has no bill of this month yet is not told to have cost nothing', async () => {
  const search = { globalFilter: 'wms-11' };
  expect((await list('servers', search)).rows[0]!.monthPayment).toBeGreaterThan(0);
  const timePeriod = { start: '2026-03', end: '2026-03' };
  await engine.call('POST', '/v1/qan/prov/account/acc-ali-china/bills/purge', { timePeriod });
  expect((await list('servers', search)).rows[0]!.monthPayment).toBeNull();
});

test('what a product costs is what its list and its ended resources come to, and known where there is a bill', async () => {
  const timePeriod = { start: '2026-03', end: '2026-03' };
  // Leaves amounts of one currency.
  await engine.call('POST', '/v1/qan/prov/account/acc-ali-china/bills/purge', { timePeriod });
  const { rows } = await list('servers', { paginator: { page: 1, pageSize: 500 } });
  const listed = rows.reduce((sum, { monthPayment }) => sum + (monthPayment ?? 0), 0);
  const servers: InventoryStats = (await engine.call('GET', `${path}/servers/stats`)).data;
  expect(servers.costEnded).toBeGreaterThan(1);
  expect(listed + servers.costEnded!).toBeCloseTo(servers.cost, 1);
  const addresses: InventoryStats = (await engine.call('GET', `${path}/eips/stats`)).data;
  expect([servers.isBilled, addresses.isBilled]).toEqual([true, false]);
});

test.each([
  {
    case: 'what was entered for the whole of this month',
    category: 'db',
    change: 'bill/override',
    body: {
      timestamp: '2026-03',
      groupBy: 'service',
      overrides: [{ groupKey: 'Amazon RDS', payment: 50_000, includes: { dimensions: [] }, disabled: false }],
    },
  },
  {
    case: 'an account without a bill of the month before',
    category: 'compute',
    change: 'bills/purge',
    body: { timePeriod: { start: '2026-02', end: '2026-02' } },
  },
])('$case takes no part in the change', async ({ category, change, body }) => {
  const costs = async () => {
    const { summary } = (await engine.call('GET', `${path}/summary`)).data as { summary: InventorySummaryItem[] };
    return summary.find(item => item.category === category)!;
  };
  const rise = ({ cost, costUncompared, costPrev }: InventorySummaryItem) => (cost - costUncompared!) / costPrev;
  const before = await costs();
  await engine.call('POST', `/v1/qan/prov/account/acc-aws-staging/${change}`, body);
  const after = await costs();
  expect(after.costPrev).toBeLessThan(before.costPrev);
  expect(rise(after)).toBeCloseTo(rise(before), 1);
});

test('an account whose bills begin within the month before takes no part in the change', async () => {
  const database = new pg.Client({ ...postgres, host: '127.0.0.1', database: 'qan_demo' });
  await database.connect();
  await database.query(`
    delete from qan.charges using qan.records where account = number and id = 'acc-aws-shop' and day < '2026-02-10'`);
  await database.end();
  const { summary } = (await engine.call('GET', `${path}/summary`)).data as { summary: InventorySummaryItem[] };
  const { cost, costUncompared, costPrev } = summary.find(({ category }) => category === 'compute')!;
  expect(cost - costUncompared!).toBeLessThanOrEqual(1.2 * costPrev);
  const monthly = { granularity: 'monthly', timePeriod: { start: '2026-02', end: '2026-03' } };
  const asked = { ...monthly, groupBy: 'total', includes: { dimensions: [] }, toCurrency: 'USD' };
  const { bills } = (await engine.call('POST', '/v1/qan/prov/account/acc-aws-shop/bills', asked)).data.dataPlane;
  const allocated = { ...monthly, rulesetId: '', toCurrency: 'USD' };
  const ofGroup = (await engine.call('POST', '/v1/qan/domain/org-larkfield/bills', allocated)).data.dataPlane.bills[1];
  expect([...firstBilled([bills[1] as ABill], ({ id }) => id)]).toEqual(['acc-aws-shop']);
  expect([...firstBilled((ofGroup as UBill).billByAccount!, ({ accountId }) => accountId)]).toContain('acc-aws-shop');
});

test('a company that pays in one currency reads the cost of its resources in that, free of exchange rates', async () => {
  const { accountList } = (await engine.call('GET', '/v1/qan/prov/account')).data as { accountList: ProvAccount[] };
  const others = accountList.filter(({ currency }) => currency !== 'CNY');
  for (const { id } of others) await engine.call('DELETE', `/v1/qan/prov/account/${id}`);
  const { rows } = await list('nats');
  const { cost, currency } = (await engine.call('GET', `${path}/nats/stats`)).data as InventoryStats;
  expect({ cost, currency }).toEqual({
    cost: expect.closeTo(rows.reduce((sum, { monthPayment }) => sum + (monthPayment ?? 0), 0)),
    currency: 'CNY',
  });
});

test('a subscription that falls due later in the month is not told to cost nothing', async () => {
  const later = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-04-03' });
  await later.signIn();
  const costs = async (name: string) => {
    const { data } = await later.call('POST', `${path}/servers`, { ...first, globalFilter: name });
    return (data.servers as InventoryServer[]).map(({ monthPayment }) => monthPayment);
  };
  expect(new Set(await costs('shop-cn-2'))).toEqual(new Set([null]));
  expect(Math.min(...(await costs('wms-11')).map(Number))).toBeGreaterThan(0);
  await later.stop();
});
