/*
 * Tests how bills change through syncs, manual amounts, uploaded reports, exchange rates and
 * reseller prices, by calling a real engine on a real Postgres. Both are started once and shared
 * by all tests, so what one test changes is there for the next. That is why several of them lift a
 * lock or switch a setting back at the end. Most compare the result of payments before and after a
 * call.
 */
import { zipSync } from 'fflate';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ABill, BillIncludes } from '#common/billRecords.ts';
import { sampleCluster } from './testing/sampleCluster.ts';
import { startDemoEngine, type TestEngine } from './testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from './testing/startPostgres.ts';

let postgres: TestPostgres;
let engine: TestEngine;

beforeAll(async () => {
  // Fixes the day for the sample data and the engine alike, which makes February 2026 the last
  // complete month.
  const environment = { TESVO_DEMO_TODAY: '2026-03-18' };
  postgres = await startPostgres(await sampleCluster(environment));
  engine = await startDemoEngine(postgres, environment);
  await engine.signIn();
});

afterAll(async () => {
  // If the start failed, these may be unset, and the optional calls keep that first error from
  // being hidden by another. The engine stops before the database it uses.
  await engine?.stop();
  await postgres?.stop();
});

/**
 * Turns an error in the answer into an exception with the server's message, so that tests can
 * match it with rejects.toThrow.
 */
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
  // Services that cost nothing are dropped, so a cleared month gives an empty object.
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
  // Makes sure that there is something to clear; without such costs the comparisons below would
  // prove nothing.
  expect(servers).toBeGreaterThan(10);

  // Clears one service in one month: the other services of February and the same service in
  // January must stay.
  await ask('POST', `${account}/bills/clear`, { timePeriod: february, includes });
  expect(await payments('acc-tencent-mini')).toEqual(others);
  expect((await payments('acc-tencent-mini', '2026-01'))['Cloud Servers']).toBeGreaterThan(10);

  await ask('POST', `${account}/bill/skip`, { includes });
  expect((await ask('GET', `${account}/bill/skip`)).includes).toEqual(includes);
  // Purging takes all of February, so whatever is there afterwards must have come from the sync.
  const { jobId } = await ask('POST', `${account}/bills/purge`, { timePeriod: february });
  expect((await ask('GET', `job/${jobId}`)).job.type).toBe('purge_bills');
  expect(await payments('acc-tencent-mini')).toEqual({});
  await sync();
  expect(await payments('acc-tencent-mini')).toEqual(others);

  // Empty dimensions lift the skip, and the next sync brings back the full bill.
  await ask('POST', `${account}/bill/skip`, { includes: { dimensions: [] } });
  await sync();
  expect(await payments('acc-tencent-mini')).toEqual(before);
  // Clearing without any dimensions is refused instead of being taken as "everything".
  await expect(ask('POST', `${account}/bills/clear`, { timePeriod: february, includes: {} })).rejects.toThrow('Choose');
});

test('an amount entered by hand is all that its month costs', async () => {
  const enter = (amount: number) =>
    ask('POST', 'prov/account/acc-manual-colo/raw', {
      accountId: 'acc-manual-colo',
      billList: [{ month: '2026-02', amount }],
    });
  await enter(10);
  // The second amount replaces the first: the month costs 4210.55, not 4220.55.
  await enter(4210.55);
  expect(await payments('acc-manual-colo')).toEqual({ Invoices: 4210.55 });
  expect(Object.keys(await payments('acc-manual-colo', '2026-01'))).not.toContain('Invoices');
  await expect(enter(-1)).rejects.toThrow();
});

const reportHead =
  'lineItem/UsageAccountId,lineItem/UsageStartDate,lineItem/ProductCode,product/ProductName,lineItem/ResourceId,lineItem/UnblendedCost';
/**
 * The product name holds a comma and doubled quotes, so it is read properly only by a real CSV
 * parser, as Compute, "elastic". The default account number is the one whose charges the upload
 * accepts; others, such as 111, are ignored.
 */
const reportLine = (cost: string | number, { account = '730144962805', resource = 'web', day = '2026-02-03' } = {}) =>
  `${account},${day}T00:00:00Z,AmazonEC2,"Compute, ""elastic""",${resource},${cost}`;
const report = (...lines: string[]) => [reportHead, ...lines].join('\r\n');
const archive = (files: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, Buffer.from(text)])));

/**
 * Writes the multipart body by hand, with "x" as its boundary. The file name tells a plain report
 * from an archive. Errors are returned as text and not thrown, so that a test can compare both
 * outcomes in the same way.
 */
async function upload(content: Uint8Array | string): Promise<string> {
  const name = typeof content === 'string' ? 'cur.csv' : 'cur.zip';
  const form = `--x\r\nContent-Disposition: form-data; name="file"; filename="${name}"\r\n\r\n`;
  const body = Buffer.concat([Buffer.from(form), Buffer.from(content as string), Buffer.from('\r\n--x--\r\n')]);
  const { code, error } = await engine.call('POST', '/v1/qan/prov/account/acc-ecv-asia/raw/file', body);
  return code === 0 ? 'uploaded' : error!.message;
}

// In the archive 12.344, 0.006 and 100 add up to 112.35: the 5 belongs to another account, and the
// __MACOSX entry is no report. In the second case 1000 lines of 0.004 make 4, which would be 0 if
// each were rounded to cents by itself.
test.each([
  {
    case: 'one archive holds several parts of it',
    file: archive({
      'cur-1.csv': report(reportLine(12.344), reportLine(5, { account: '111' })),
      'cur-2.csv': report(reportLine(0.006), reportLine(100)),
      '__MACOSX/._cur-1.csv': 'xattr',
    }),
    costs: 112.35,
  },
  {
    case: 'its resources cost less than a cent each',
    file: report(...Array.from({ length: 1000 }, (_, index) => reportLine(0.004, { resource: `i-${index}` }))),
    costs: 4,
  },
])('an uploaded report is all that its months cost: $case', async ({ file, costs }) => {
  // The reports have days in February only, so January must come out unchanged.
  const before = await payments('acc-ecv-asia', '2026-01');
  expect(await upload(file)).toBe('uploaded');
  expect(await payments('acc-ecv-asia')).toEqual({ 'Compute, "elastic"': costs });
  expect(await payments('acc-ecv-asia', '2026-01')).toEqual(before);
});

/**
 * Two of these make 320 MiB, beyond the limit of 300 MB, while one alone stays below it. So the
 * limit must count the archive as a whole. Zeros compress so well that the upload itself is small.
 */
const half = new Uint8Array(160 * 1024 * 1024);

// In quotes, 120,50 stays one column and is refused as an amount. Without them it splits in two,
// which makes 7 columns instead of 6.
test.each([
  { case: 'costs written otherwise', file: report(reportLine(5), reportLine('"120,50"')), says: 'Line 3: "120,50" is' },
  { case: 'a cost that falls into two columns', file: report(reportLine('120,50')), says: 'Line 2: 7 columns' },
  { case: 'no costs', file: archive({ 'a.csv': report(reportLine('')) }), says: 'Line 2 of "a.csv": "" is no amount' },
  { case: 'a day that is none', file: report(reportLine(5, { day: '2026-02-30' })), says: '"2026-02-30" is no day' },
  { case: 'another account alone', file: report(reportLine(5, { account: '111' })), says: 'no charges of the account' },
  { case: 'a part without a head', file: archive({ 'a.csv': report(reportLine(5)), 'b.csv': '1,2' }), says: '"b.csv"' },
  { case: 'something else', file: 'a,b\n1,2', says: 'This is no cost and usage report' },
  { case: 'a broken archive', file: Buffer.from('no archive'), says: 'The ZIP file cannot be read' },
  {
    case: 'an archive that grows beyond all bounds',
    file: zipSync({ 'a.csv': half, 'b.csv': half }),
    says: 'more than 300 MB',
  },
])('a report is refused as a whole: $case', async ({ file, says }) => {
  // Compares the bill before and after, since a report with one bad line must not be taken in
  // part.
  const before = await payments('acc-ecv-asia');
  expect(await upload(file)).toContain(says);
  expect(await payments('acc-ecv-asia')).toEqual(before);
});

test('an upload leaves a locked month as it is', async () => {
  const before = await payments('acc-ecv-asia');
  await ask('POST', 'prov/account/acc-ecv-asia/bill/lock?month=2026-02');
  // One charge falls in the locked February and one in the open January; the whole file is
  // refused, not just its February part.
  const file = report(reportLine(5), reportLine(5, { day: '2026-01-03' }));
  expect(await upload(file)).toBe('Nothing was changed: the bill is locked for 2026-02');
  // Unlocks the month again, as the engine is shared.
  await ask('POST', 'prov/account/acc-ecv-asia/bill/unlock?month=2026-02');
  expect(await payments('acc-ecv-asia')).toEqual(before);
});

test('the base currency keeps its worth', async () => {
  const set = (currencyCode: string, rateValue: number) =>
    ask('POST', 'exchange/override', { date: '2026-02', rateList: [{ currencyCode, rateValue }] });
  await expect(set('USD', 2)).rejects.toThrow('always worth 1');
  await set('EUR', 0.5);
  const { dataPlane } = await ask('GET', 'exchange');
  // With today in March, the last entry but one is that of February, for which the rate was set.
  const { rateList } = dataPlane.exchangeSet.byDate.at(-2);
  // The empty object matches anything, so the second currency is left open. The first is the base,
  // still at 1 and not overridden.
  expect(rateList.slice(0, 3)).toMatchObject([{ userRate: 1, overridden: false }, {}, { userRate: 0.5 }]);
});

test('a reseller prices the months that a period covers from their first day', async () => {
  const resold = (fromReseller: boolean) => ask('POST', 'prov/account/acc-gcp-data', { ext: { fromReseller } });
  const costs = async () =>
    Promise.all(['2026-01', '2026-02'].map(async month => (await payments('acc-gcp-data', month))['BigQuery']!));
  // These are amounts; inside this test, february hides the time period of the same name.
  const [january, february] = await costs();
  await resold(true);
  const [sameJanuary, lessFebruary] = await costs();
  expect(sameJanuary).toBe(january);
  // A precision of 0 allows a difference of less than 0.5, which leaves room for charges that are
  // rounded one by one.
  expect(lessFebruary).toBeCloseTo(february! * 0.92, 0);
  // Switching the reseller off must restore the exact old amounts, so the factor can't have
  // altered the charges for good.
  await resold(false);
  expect(await costs()).toEqual([january, february]);
});

test('reseller periods belong to their account', async () => {
  const [data, other] = ['prov/account/acc-gcp-data/reseller', 'prov/account/acc-aws-shop/reseller'];
  const list = async () => (await ask('GET', data)).resellerList;
  const fields = { desc: 'Trial', duration: { start: '2026-02-01', end: '2026-02-28' }, factor: 0.9 };
  await ask('PUT', data, { ...fields, enabled: true });
  const { id } = (await list()).at(-1);
  // Changes the period just added. A factor of 0 is allowed and must not be mistaken for a missing
  // one.
  await ask('POST', data, { ...fields, id, factor: 0 });
  await ask('POST', `${data}/${id}/disable`);
  expect((await list()).at(-1)).toEqual({ ...fields, id, accountId: 'acc-gcp-data', enabled: false, factor: 0 });
  // The same id under another account must not be found, and the period must survive the attempt:
  // the next line deletes it by its proper path.
  await expect(ask('DELETE', `${other}/${id}`)).rejects.toThrow('not found');
  await ask('DELETE', `${data}/${id}`);
  expect((await list()).map((period: { id: string }) => period.id)).not.toContain(id);
});
