import { zipSync } from 'fflate';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ABill, BillIncludes } from '#common/billRecords.ts';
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

async function ask(method: string, path: string, body?: unknown) {
  const { code, data, error } = await engine.call(method, `/v1/qan/${path}`, body);
  if (code !== 0) throw new Error(error!.message);
  return data;
}

/** What an account cost in a month, by service. */
async function payments(accountId: string, month = '2026-02'): Promise<Record<string, number>> {
  const { dataPlane } = await ask('POST', `prov/account/${accountId}/bills`, {
    granularity: 'monthly',
    groupBy: 'service',
    timePeriod: { start: month, end: month },
    includes: { dimensions: [] },
    toCurrency: '',
  });
  const [bill] = dataPlane.bills as ABill[];
  const paid = (bill!.groups ?? []).filter(({ payment }) => payment.curr.total !== 0);
  return Object.fromEntries(paid.map(({ groupKey, payment }) => [groupKey.key, payment.curr.total]));
}

const february = { start: '2026-02', end: '2026-02' };

test('what was cleared comes back with the next sync, but for what is skipped', async () => {
  const account = 'prov/account/acc-tencent-mini';
  const sync = () =>
    ask('POST', 'job/sync-bills', {
      accountIds: ['acc-tencent-mini'],
      timePeriod: { start: '2026-01', end: '2026-03' },
    });
  const before = await payments('acc-tencent-mini');
  const { 'Cloud Servers': servers, ...others } = before;
  const includes: BillIncludes = { dimensions: [{ key: 'service', values: ['Cloud Servers'] }] };
  expect(servers).toBeGreaterThan(10);

  await ask('POST', `${account}/bills/clear`, { timePeriod: february, includes });
  expect(await payments('acc-tencent-mini')).toEqual(others);
  expect((await payments('acc-tencent-mini', '2026-01'))['Cloud Servers']).toBeGreaterThan(10);

  await ask('POST', `${account}/bill/skip`, { includes });
  expect((await ask('GET', `${account}/bill/skip`)).includes).toEqual(includes);
  const { jobId } = await ask('POST', `${account}/bills/purge`, { timePeriod: february });
  expect((await ask('GET', `job/${jobId}`)).job.type).toBe('purge_bills');
  expect(await payments('acc-tencent-mini')).toEqual({});
  await sync();
  expect(await payments('acc-tencent-mini')).toEqual(others);

  await ask('POST', `${account}/bill/skip`, { includes: { dimensions: [] } });
  await sync();
  expect(await payments('acc-tencent-mini')).toEqual(before);
  await expect(ask('POST', `${account}/bills/clear`, { timePeriod: february, includes: {} })).rejects.toThrow('Choose');
});

test('an amount entered by hand is all that its month costs', async () => {
  const enter = (amount: number) =>
    ask('POST', 'prov/account/acc-manual-colo/raw', {
      accountId: 'acc-manual-colo',
      billList: [{ month: '2026-02', amount }],
    });
  await enter(10);
  await enter(4210.55);
  expect(await payments('acc-manual-colo')).toEqual({ Invoices: 4210.55 });
  expect(Object.keys(await payments('acc-manual-colo', '2026-01'))).not.toContain('Invoices');
  await expect(enter(-1)).rejects.toThrow();
});

test('an uploaded report replaces the months that it holds of the account', async () => {
  const upload = async (name: string, content: Uint8Array | string) => {
    const form = `--x\r\nContent-Disposition: form-data; name="file"; filename="${name}"\r\n\r\n`;
    const body = Buffer.concat([Buffer.from(form), Buffer.from(content as string), Buffer.from('\r\n--x--\r\n')]);
    return engine.call('POST', '/v1/qan/prov/account/acc-ecv-asia/raw/file', body);
  };
  const head =
    'lineItem/UsageAccountId,lineItem/UsageStartDate,lineItem/ProductCode,product/ProductName,lineItem/UsageType,lineItem/UnblendedCost';
  const line = (account: string, cost: string) =>
    `${account},2026-02-03T00:00:00Z,AmazonEC2,"Compute, ""elastic""",BoxUsage,${cost}`;
  const before = await payments('acc-ecv-asia', '2026-01');

  const foreign = await payments('acc-ecv-asia');
  expect((await upload('cur.csv', [head, line('111', '5')].join('\n'))).code).toBe(0);
  expect(await payments('acc-ecv-asia')).toEqual(foreign);

  const own = [head, line('730144962805', '12.344'), line('730144962805', '0.006'), line('111', '5')].join('\r\n');
  expect((await upload('cur.zip', zipSync({ 'report/cur.csv': Buffer.from(own) }))).code).toBe(0);
  expect(await payments('acc-ecv-asia')).toEqual({ 'Compute, "elastic"': 12.35 });
  expect(await payments('acc-ecv-asia', '2026-01')).toEqual(before);

  expect((await upload('notes.csv', 'a,b\n1,2')).error?.message).toBe('This is no cost and usage report');
  expect((await upload('broken.zip', 'no archive')).error?.message).toBe('The ZIP file cannot be read');
});

test('a reseller prices the months that a period covers from their first day', async () => {
  const resold = (fromReseller: boolean) => ask('POST', 'prov/account/acc-gcp-data', { ext: { fromReseller } });
  const costs = async () =>
    Promise.all(['2026-01', '2026-02'].map(async month => (await payments('acc-gcp-data', month))['BigQuery']!));
  const [january, february] = await costs();
  await resold(true);
  const [sameJanuary, lessFebruary] = await costs();
  expect(sameJanuary).toBe(january);
  expect(lessFebruary).toBeCloseTo(february! * 0.92, 0);
  await resold(false);
  expect(await costs()).toEqual([january, february]);
});

test('reseller periods belong to their account', async () => {
  const [data, other] = ['prov/account/acc-gcp-data/reseller', 'prov/account/acc-aws-shop/reseller'];
  const list = async () => (await ask('GET', data)).resellerList;
  const fields = { desc: 'Trial', duration: { start: '2026-02-01', end: '2026-02-28' }, factor: 0.9 };
  await ask('PUT', data, { ...fields, enabled: true });
  const { id } = (await list()).at(-1);
  await ask('POST', data, { ...fields, id, factor: 0 });
  await ask('POST', `${data}/${id}/disable`);
  expect((await list()).at(-1)).toEqual({ ...fields, id, accountId: 'acc-gcp-data', enabled: false, factor: 0 });
  await expect(ask('DELETE', `${other}/${id}`)).rejects.toThrow('not found');
  await ask('DELETE', `${data}/${id}`);
  expect((await list()).map((period: { id: string }) => period.id)).not.toContain(id);
});
