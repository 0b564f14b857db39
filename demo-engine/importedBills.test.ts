import { read, utils } from '@e965/xlsx';
import { zipSync } from 'fflate';
import pg from 'pg';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ABill, BillIncludes, UBill } from '#common/billRecords.ts';
import { isAwaited } from '#common/estimates.ts';
import { firstBilled } from '#common/hadBill.ts';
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

async function billOf(accountId: string, month: string, groupBy = 'service'): Promise<ABill | undefined> {
  const { dataPlane } = await ask('POST', `prov/account/${accountId}/bills`, {
    granularity: 'monthly',
    groupBy,
    timePeriod: { start: month, end: month },
    includes: { dimensions: [] },
    toCurrency: '',
  });
  return (dataPlane.bills as ABill[])[0];
}

/** What an account cost in a month, by service or otherwise. */
async function payments(accountId: string, month = '2026-02', groupBy?: string): Promise<Record<string, number>> {
  const bill = await billOf(accountId, month, groupBy);
  const paid = (bill!.groups ?? []).filter(({ payment }) => payment.curr.total !== 0);
  return Object.fromEntries(paid.map(({ groupKey, payment }) => [groupKey.key, payment.curr.total]));
}

const february = { start: '2026-02', end: '2026-02' };

/** An account whose bills are uploaded. */
async function addResold(name: string): Promise<string> {
  const credential = { awsAccountId: '7301-4496-2805', token: 'secret' };
  return (await ask('PUT', 'prov/account', { name, type: 'ECloudValley', credential })).account.id;
}

/** What a report has of a month's first days: 10 for each. */
const firstDays = (month: string, count: number) =>
  Array.from({ length: count }, (_, index) =>
    reportLine(10, { day: `${month}-${String(index + 1).padStart(2, '0')}` }),
  );
const week = firstDays('2026-03', 7);

test('an account for which nothing was entered yet has no bill, not one of nothing', async () => {
  const { account } = await ask('PUT', 'prov/account', { name: 'Office', type: 'Custom' });
  expect((await billOf(account.id, '2026-03'))?.noData).toBe(true);
  await ask('POST', `prov/account/${account.id}/raw`, { billList: [{ month: '2026-03', amount: 50 }] });
  expect((await billOf(account.id, '2026-03'))?.noData).toBe(false);
  expect(await billOf(account.id, '2026-02')).toBeUndefined();
  await ask('POST', `prov/account/${account.id}/raw`, { billList: [{ month: '2026-01', amount: 40 }] });
  expect((await billOf(account.id, '2026-02'))?.noData).toBe(true);
  // Nobody is told that they were fetched.
  const { jobList } = await ask('POST', 'job', { filters: { accountId: account.id } });
  expect(jobList).toEqual([]);
});

test('an account of manual entries is in the currency that was chosen for it', async () => {
  const make = (location?: string) => ask('PUT', 'prov/account', { name: 'Invoices', type: 'Custom', location });
  expect((await make('EUR')).account).toMatchObject({ currency: 'EUR', location: '' });
  expect((await make()).account).toMatchObject({ currency: 'USD' });
  await expect(make('Mars')).rejects.toThrow('Unknown currency');
  const { id } = (await make('IDR')).account;
  await ask('POST', `prov/account/${id}/raw`, { billList: [{ month: '2026-03', amount: 350_000_000.25 }] });
  expect((await billOf(id, '2026-03'))?.payment.curr.total).toBe(350_000_000.25);
});

test('the bill of another month has the virtual tags that its account was given', async () => {
  const { account } = await ask('PUT', 'prov/account', { name: 'Rent', type: 'Custom' });
  const enter = (month: string) => ask('POST', `prov/account/${account.id}/raw`, { billList: [{ month, amount: 50 }] });
  const [accountId, keyId] = [account.id, 'vt-product'];
  const scope = { paginator: { page: 1, pageSize: 10 } };
  const units = async (month: string) =>
    (await ask('POST', 'vt/resource/raw', { accountId, keyId, month, scope })).list;
  await enter('2026-01');
  const [{ mrn }] = await units('2026-01');
  const given = { id: '', name: 'Rent', keyId, valId: 'vt-product-4', accountId, mrns: [mrn], byDimList: true };
  await ask('POST', 'vt/mapping/groups/update', given);
  await enter('2026-02');
  expect(await units('2026-02')).toMatchObject([{ mrn, lastMonth: '2026-02' }]);
  expect(await payments(accountId, '2026-02', 'vtag::Product')).toEqual({ Warehouses: 50 });
});

test('an account whose bills are uploaded has none for other months', async () => {
  const accountId = await addResold('Resold');
  expect((await billOf(accountId, '2026-02'))?.noData).toBe(true);
  expect(await upload(report(reportLine(5)), { accountId })).toBe('uploaded');
  expect(await payments(accountId)).toEqual({ 'Compute, "elastic"': 5 });
  expect((await billOf(accountId, '2026-03'))?.noData).toBe(true);

  // An earlier month that is brought later can be given virtual tags, too, for what it had.
  const earlier = report(reportLine(7, { day: '2026-01-03' }), reportLine(2, { day: '2026-01-03', resource: 'old' }));
  expect(await upload(earlier, { accountId })).toBe('uploaded');
  await ask('POST', `prov/account/${accountId}`, { ext: { vtagKeyMode: { 'vt-product': 'resource' } } });
  const scope = { paginator: { page: 1, pageSize: 10 } };
  const lastMonths = async (month: string) => {
    const { list } = await ask('POST', 'vt/resource/raw', { accountId, keyId: 'vt-product', month, scope });
    return list.map(({ lastMonth }: { lastMonth: string }) => lastMonth).sort();
  };
  expect(await lastMonths('2026-01')).toEqual(['2026-01', '2026-02']);
  expect(await lastMonths('2026-02')).toEqual(['2026-02']);
  await ask('POST', `prov/account/${accountId}/bills/purge`, { timePeriod: february });
  expect(await lastMonths('2026-01')).toEqual(['2026-01', '2026-01']);

  // The report was a wrong one.
  expect(await upload(report(reportLine(7, { day: '2026-01-03' })), { accountId })).toBe('uploaded');
  expect(await lastMonths('')).toEqual(['2026-01']);
});

const isKnown = async (accountId: string, start: string, end: string) => {
  const { dataPlane } = await ask('POST', `prov/account/${accountId}/bills`, {
    granularity: 'daily',
    groupBy: 'total',
    timePeriod: { start, end },
    includes: { dimensions: [] },
    toCurrency: '',
  });
  return (dataPlane.bills as ABill[]).map(({ noData }) => !noData);
};

test('a usage file has the quantities of the report, however large they are', async () => {
  const accountId = await addResold('Measured');
  const days = ['2026-02-03', '2026-02-04', '2026-02-05'];
  const used = [1_234_567.89, 24.3, 0.1].map((usage, index) => `${reportLine(10, { day: days[index]! })},${usage}`);
  expect(await upload([`${reportHead},lineItem/UsageAmount`, ...used].join('\n'), { accountId })).toBe('uploaded');
  const { byGroup } = (
    await ask('POST', `prov/account/${accountId}/bill/usage/v2`, {
      granularity: 'monthly',
      groupBy: 'service',
      timePeriod: february,
      includes: { dimensions: [] },
      toCurrency: '',
      skipDetail: true,
    })
  ).usageList[0];
  expect(byGroup[0].usageByUnit[0].curr).toBe(1_234_592.29);
});

test('an upload within a month tells nothing of the days after it', async () => {
  const lastWeek = week.map((_, index) => reportLine(10, { day: `2026-02-${22 + index}` }));
  const accountId = await addResold('Weekly');
  expect(await upload(report(...lastWeek, ...week), { accountId })).toBe('uploaded');
  expect(await isKnown(accountId, '2026-03-07', '2026-03-08')).toEqual([true, false]);
  expect((await billOf(accountId, '2026-03'))?.payment.est?.total).toBe(310);
  // The peak of one day isn't expected again each week.
  const peak = reportLine(90, { day: '2026-03-03' });
  expect(await upload(report(...lastWeek, ...week, peak), { accountId })).toBe('uploaded');
  expect((await billOf(accountId, '2026-03'))?.payment.est?.total).toBe(400);
  // What comes every other week is.
  const twoWeeksBefore = reportLine(100, { day: '2026-02-17' });
  expect(await upload(report(twoWeeksBefore, ...lastWeek, ...week, peak), { accountId })).toBe('uploaded');
  expect((await billOf(accountId, '2026-03'))?.payment.est?.total).toBe(580);
  // A single peak isn't where the bills begin within these two weeks, either, once the same weekday has come again.
  const begun = await addResold('Begun lately');
  const onThursday = reportLine(90, { day: '2026-03-05' });
  expect(await upload(report(...lastWeek.slice(4), ...week, onThursday), { accountId: begun })).toBe('uploaded');
  expect((await billOf(begun, '2026-03'))?.payment.est?.total).toBe(400);
});

test('a report made within a month and uploaded after it tells nothing of the days it lacks', async () => {
  const accountId = await addResold('Late');
  const invoiced = async (id: string, days = firstDays('2026-02', 20)) => {
    const lines = days.map(line => `${line},Usage,${id}`);
    // A purchase is invoiced at once.
    const bought = `${reportLine(100, { day: '2026-02-05', resource: 'plan' })},Fee,71`;
    const file = [`${reportHead},lineItem/LineItemType,bill/InvoiceId`, ...lines, bought].join('\n');
    expect(await upload(file, { accountId })).toBe('uploaded');
    return isKnown(accountId, '2026-02-20', '2026-02-21');
  };
  expect(await invoiced('')).toEqual([true, false]);
  expect(await invoiced('72')).toEqual([true, true]);
  const nowAndThen = ['2026-02-06', '2026-02-13', '2026-02-20'].map(day => reportLine(10, { day }));
  expect(await invoiced('', nowAndThen)).toEqual([true, true]);
});

test('a month whose report was made within it goes on naming the days it lacks when later ones are uploaded', async () => {
  const accountId = await addResold('Cut');
  const early = [
    `${reportHead},lineItem/LineItemType,bill/InvoiceId`,
    ...firstDays('2026-01', 20).map(line => `${line},Usage,`),
  ];
  expect(await upload(early.join('\n'), { accountId })).toBe('uploaded');
  expect((await billOf(accountId, '2026-01'))?.payment).toMatchObject({ curr: { total: 200 }, est: { total: 310 } });
  expect(await upload(report(...firstDays('2026-02', 28)), { accountId })).toBe('uploaded');
  expect((await billOf(accountId, '2026-01'))?.payment).toMatchObject({ curr: { total: 200 }, est: { total: 310 } });
  expect((await billOf(accountId, '2026-02'))?.payment).toMatchObject({ curr: { total: 280 }, est: { total: 280 } });

  const rules = 'domain/org-larkfield/ruleset/rules-org-larkfield';
  await ask('POST', `${rules}/account/bind`, { accountId, bind: true });
  const units = [{ unitId: 'unit-corporate', coverage: 1 }];
  // January has a split of its own.
  for (const month of ['', '2026-01']) {
    await ask('POST', `${rules}/combos/set`, { accountId, month, all: true, units });
  }
  const timePeriod = { start: '2026-01', end: '2026-02' };
  const query = { rulesetId: '', granularity: 'monthly', timePeriod, toCurrency: 'USD' };
  const { dataPlane } = await ask('POST', 'domain/org-larkfield/bills', query);
  const borne = (dataPlane.bills as UBill[]).map(({ billByAccount }) =>
    billByAccount!.find(each => each.accountId === accountId),
  );
  expect(borne.map(each => each?.payment.est?.total)).toEqual([310, 280]);
  // All that the next month costs more would pass for a rise.
  const bills = [await billOf(accountId, '2026-01'), await billOf(accountId, '2026-02')];
  for (const months of [borne, bills]) expect(months.map(each => firstBilled([each!], () => '').size)).toEqual([1, 1]);
  await ask('POST', `${rules}/account/bind`, { accountId, bind: false });

  const sheetOf = async (month: string) => {
    const { bytes } = await engine.call('POST', '/v1/qan/prov/bill/excel', { month });
    return utils.sheet_to_csv(read(bytes).Sheets[month]!);
  };
  expect(await sheetOf('2026-01')).toMatch(/Not included: .*Cut \(2026-01-21 – 2026-01-31\)/);
  expect(await sheetOf('2026-02')).not.toContain('Cut (');

  // Without its report the whole month is unknown, not some days of it.
  expect(await upload(report(...firstDays('2025-12', 31)), { accountId })).toBe('uploaded');
  await ask('POST', `prov/account/${accountId}/bills/purge`, { timePeriod: { start: '2026-01', end: '2026-01' } });
  expect((await sheetOf('2026-01')).match(/Cut \([^)]*\)/g)).toEqual(['Cut (2026-01)']);
});

test('credits in a report of their own take no costs away, and are taken with these', async () => {
  const accountId = await addResold('Credited');
  const [costs, credit] = [report(reportLine(50)), report(reportLine(-20, { resource: 'credit' }))];
  expect(await upload(costs, { accountId })).toBe('uploaded');
  expect(await upload(credit, { accountId })).toContain(
    'Nothing was changed: of 2026-02 this report holds credits alone',
  );
  expect(sum(await payments(accountId))).toBe(50);
  expect(await upload(archive({ 'costs.csv': costs, 'credit.csv': credit }), { accountId })).toBe('uploaded');
  expect(sum(await payments(accountId))).toBe(30);
});

test('a month that nobody has uploaded lowers no forecast', async () => {
  const accountId = await addResold('Skipped');
  expect(await upload(report(...firstDays('2026-01', 31)), { accountId })).toBe('uploaded');
  expect(await upload(report(...firstDays('2026-03', 3)), { accountId })).toBe('uploaded');
  expect((await billOf(accountId, '2026-03'))?.payment.est?.total).toBe(310);
});

test.each([
  { last: '2026-01', expected: 310 },
  { last: '2025-12', expected: 0 },
])('after a last report of $last, $expected are expected in March', async ({ last, expected }) => {
  const accountId = await addResold('Ended');
  expect(await upload(report(...firstDays(last, 31)), { accountId })).toBe('uploaded');
  expect((await billOf(accountId, '2026-03'))?.payment.est?.total ?? 0).toBe(expected);
  // One whose next report is due goes on after that.
  expect((await billOf(accountId, '2026-04'))?.payment.est?.total ?? 0).toBe(expected && 300);
});

test('an account is expected to go on as it began, with a fee on the first of each month', async () => {
  const accountId = await addResold('New');
  const uploaded = async (days: number) => {
    const used = firstDays('2026-03', days).map(line => `${line},Usage`);
    const file = [`${reportHead},lineItem/LineItemType`, ...used, `${reportLine(100, { day: '2026-03-01' })},Fee`];
    expect(await upload(file.join('\n'), { accountId })).toBe('uploaded');
    const bills = await Promise.all(['2026-03', '2026-04'].map(month => billOf(accountId, month)));
    return bills.map(bill => bill!.payment.est?.total);
  };
  expect(await uploaded(9)).toEqual([410, 400]);
  expect(await uploaded(3)).toEqual([410, 400]);
});

const yearBefore = ['2025-05-12,1,Usage', '2025-08-20,1,Usage', '2025-11-03,1,Usage'];

test.each([
  { case: 'a purchase', more: ['2026-03-05,5000,Fee'], ends: [5310, 300] },
  { case: 'a refund on the last day', more: ['2026-03-10,-5000,Refund'], ends: [-4690, 300] },
  { case: 'refunds in two months', more: ['2026-02-11,-700,Refund', '2026-03-05,-5000,Refund'], ends: [-4690, 300] },
  { case: 'a machine of one day', more: ['2026-03-05,90,Usage'], ends: [400, 300] },
  { case: 'a machine since the last day', more: ['2026-03-10,10,Usage'], ends: [335, 320] },
  { case: 'a monthly fee', more: ['2026-02-05,100,Fee', '2026-03-05,100,Fee'], ends: [410, 400] },
  { case: 'a yearly fee', more: [...yearBefore, '2025-03-05,5000,Fee', '2026-03-05,5000,Fee'], ends: [5310, 300] },
  { case: 'one on the first', more: [...yearBefore, '2025-03-01,5000,Fee', '2026-03-01,5000,Fee'], ends: [5310, 300] },
  { case: 'a fee without reports between', more: ['2025-03-05,100,Fee', '2026-03-05,100,Fee'], ends: [410, 400] },
])('what a report tells of once is not expected each week: $case', async ({ more, ends }) => {
  const accountId = await addResold('Once');
  const used = [...firstDays('2026-02', 28), ...firstDays('2026-03', 10)].map(line => `${line},Usage`);
  const lines = more.map(line => {
    const [day, cost, type] = line.split(',');
    return `${reportLine(cost!, { day: day!, resource: 'other' })},${type}`;
  });
  const file = [`${reportHead},lineItem/LineItemType`, ...used, ...lines];
  expect(await upload(file.join('\n'), { accountId })).toBe('uploaded');
  const bills = await Promise.all(['2026-03', '2026-04'].map(month => billOf(accountId, month)));
  expect(bills.map(bill => bill!.payment.est?.total)).toEqual(ends);
});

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

  const nextMonth = async () => {
    const groups = (await billOf('acc-tencent-mini', '2026-04'))?.groups ?? [];
    return groups.find(({ groupKey }) => groupKey.key === 'Cloud Servers')?.payment.est?.total ?? 0;
  };
  expect(await nextMonth()).toBeGreaterThan(10);
  await ask('POST', `${account}/bill/skip`, { includes });
  expect(await nextMonth()).toBe(0);
  expect((await ask('GET', `${account}/bill/skip`)).includes).toEqual(includes);
  const { jobId } = await ask('POST', `${account}/bills/purge`, { timePeriod: february });
  expect((await ask('GET', `job/${jobId}`)).job.type).toBe('purge_bills');
  expect(await payments('acc-tencent-mini')).toEqual({});
  expect(await billOf('acc-tencent-mini', '2026-02')).toMatchObject({ noData: true });
  await sync();
  expect(await payments('acc-tencent-mini')).toEqual(others);
  expect(await billOf('acc-tencent-mini', '2026-02')).toMatchObject({ noData: false });

  await ask('POST', `${account}/bill/skip`, { includes: { dimensions: [] } });
  await sync();
  expect(await payments('acc-tencent-mini')).toEqual(before);
  await expect(ask('POST', `${account}/bills/clear`, { timePeriod: february, includes: {} })).rejects.toThrow('Choose');

  // The running month isn't free until then, and is expected to cost as before.
  const march = await payments('acc-tencent-mini', '2026-03');
  await ask('POST', `${account}/bills/purge`, { timePeriod: { start: '2026-03', end: '2026-03' } });
  const { noData, payment } = (await billOf('acc-tencent-mini', '2026-03'))!;
  expect(noData).toBe(true);
  expect(payment.est!.total).toBeGreaterThan(sum(march));
  await sync();
  expect(await payments('acc-tencent-mini', '2026-03')).toEqual(march);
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

test('an invoice that nobody enters for two months is missing from both, also from an organisation’s total', async () => {
  const { id: accountId } = (await ask('PUT', 'prov/account', { name: 'Rack rent', type: 'Custom' })).account;
  const enter = (month: string, amount: number) =>
    ask('POST', `prov/account/${accountId}/raw`, { billList: [{ month, amount }] });
  await enter('2025-10', 500);
  await enter('2025-11', 500);
  const { domain } = await ask('PUT', 'domain', { name: 'Data centres' });
  for (const name of ['North', 'South']) await ask('PUT', `domain/${domain.id}/unit`, { name });
  const [{ id: rulesetId }] = (await ask('GET', `domain/${domain.id}/ruleset`)).list;
  const [north, south] = (await ask('GET', `domain/${domain.id}/unit`)).tree.children;
  const rules = `domain/${domain.id}/ruleset/${rulesetId}`;
  for (const id of [accountId, 'acc-linode-status']) {
    await ask('POST', `${rules}/account/bind`, { accountId: id, bind: true });
    await ask('POST', `${rules}/combos/set`, { accountId: id, all: true, units: [{ unitId: north.id, coverage: 1 }] });
  }

  const lacking = async (unit: string) => {
    const timePeriod = { start: '2025-11', end: '2026-02' };
    const query = { rulesetId, granularity: 'monthly', timePeriod, toCurrency: 'USD' };
    const { dataPlane } = await ask('POST', `domain/${domain.id}/${unit}bills`, query);
    return (dataPlane.bills as UBill[])
      .filter(({ billByAccount }) => billByAccount?.some(each => each.accountId === accountId && isAwaited(each)))
      .map(({ timestamp }) => timestamp);
  };
  const skipped = ['2025-12', '2026-01'];
  expect(await lacking('')).toEqual(skipped);
  expect(await lacking(`unit/${north.id}/`)).toEqual(skipped);
  expect(await lacking(`unit/${south.id}/`)).toEqual([]);
  const own = await Promise.all([...skipped, '2026-02'].map(month => billOf(accountId, month)));
  expect(own.map(bill => isAwaited(bill!))).toEqual([true, true, false]);
  const body = { month: '2026-01', rulesetId, toCurrency: 'USD' };
  const { bytes } = await engine.call('POST', `/v1/qan/domain/${domain.id}/bill/excel`, body);
  const book = read(bytes);
  expect(utils.sheet_to_csv(book.Sheets[book.SheetNames[0]!]!)).toMatch(/Not included: .*Rack rent \(2026-01\)/);

  // One that is entered after its month was locked isn't in there, which the lock explains.
  const isCutByLock = async () => {
    const timePeriod = { start: '2025-12', end: '2025-12' };
    const query = { rulesetId, granularity: 'monthly', timePeriod, toCurrency: 'USD' };
    const [bill] = (await ask('POST', `domain/${domain.id}/bills`, query)).dataPlane.bills as UBill[];
    return bill!.billByAccount!.find(each => each.accountId === accountId)!.isCutByLock;
  };
  const lock = (value: boolean) => ask('POST', `${rules}/months/lock`, { month: '2025-12', lock: value });
  await lock(true);
  expect(await isCutByLock()).toBeUndefined();
  await enter('2025-12', 500);
  expect(await isCutByLock()).toBe(true);
  await lock(false);
  expect(await isCutByLock()).toBeUndefined();

  // Who enters a last invoice of nothing has ended the account.
  await enter('2025-12', 0);
  expect(await lacking('')).toEqual([]);
});

test('an invoice that comes once a quarter isn’t missing from the month before the next one', async () => {
  const { id } = (await ask('PUT', 'prov/account', { name: 'Fire insurance', type: 'Custom' })).account;
  const billList = ['2025-04', '2025-07', '2025-10'].map(month => ({ month, amount: 900 }));
  await ask('POST', `prov/account/${id}/raw`, { billList });
  expect(isAwaited((await billOf(id, '2025-12'))!)).toBe(false);
});

const reportHead =
  'lineItem/UsageAccountId,bill/BillingPeriodStartDate,lineItem/UsageStartDate,lineItem/ProductCode,product/ProductName,lineItem/ResourceId,lineItem/CurrencyCode,lineItem/UnblendedCost';
function reportLine(
  cost: string | number,
  { account = '730144962805', resource = 'web', day = '2026-02-03', month = '', currency = 'USD' } = {},
) {
  const service = 'AmazonEC2,"Compute, ""elastic"""';
  return `${account},${month || day.slice(0, 7)}-01T00:00:00Z,${day}T00:00:00Z,${service},${resource},${currency},${cost}`;
}
const report = (...lines: string[]) => [reportHead, ...lines].join('\r\n');
const taggedReport = (team: string) => `${reportHead},resourceTags/user:team\r\n${reportLine(5)},${team}`;
const archive = (files: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, Buffer.from(text)])));

async function upload(
  content: Uint8Array | string,
  { name = typeof content === 'string' ? 'cur.csv' : 'cur.zip', accountId = 'acc-ecv-asia' } = {},
): Promise<string> {
  const form = `--x\r\nContent-Disposition: form-data; name="file"; filename="${name}"\r\n\r\n`;
  const body = Buffer.concat([Buffer.from(form), Buffer.from(content as string), Buffer.from('\r\n--x--\r\n')]);
  const { code, error } = await engine.call('POST', `/v1/qan/prov/account/${accountId}/raw/file`, body);
  return code === 0 ? 'uploaded' : error!.message;
}

test('an organisation compares a server that got another size with what it cost before, as its account does', async () => {
  const accountId = await addResold('Resized');
  const sized = (size: string, cost: number, day: string) =>
    `${reportHead},lineItem/UsageType\r\n${reportLine(cost, { day })},BoxUsage:${size}`;
  await upload(sized('large', 70, '2026-01-03'), { accountId });
  await upload(sized('xlarge', 100, '2026-02-03'), { accountId });
  const { domain } = await ask('PUT', 'domain', { name: 'Engineers' });
  await ask('PUT', `domain/${domain.id}/unit`, { name: 'Structures' });
  const [{ id: rulesetId }] = (await ask('GET', `domain/${domain.id}/ruleset`)).list;
  const [unit] = (await ask('GET', `domain/${domain.id}/unit`)).tree.children;
  const rules = `domain/${domain.id}/ruleset/${rulesetId}`;
  await ask('POST', `${rules}/account/bind`, { accountId, bind: true });
  await ask('POST', `${rules}/combos/set`, { accountId, all: true, units: [{ unitId: unit.id, coverage: 0.5 }] });

  const scope = { paginator: { page: 1, pageSize: 10 } };
  const query = { granularity: 'monthly', timestamp: '2026-02', toCurrency: '', scope };
  const path = 'list-resource-bill-summary';
  const own = await ask('POST', `prov/account/${accountId}/${path}`, { ...query, includes: { dimensions: [] } });
  expect(own.summaries).toMatchObject([{ payment: { curr: { total: 100 }, prev: { total: 70 } } }]);
  const borne = await ask('POST', `domain/${domain.id}/unit/${unit.id}/${path}`, { ...query, rulesetId, accountId });
  expect(borne.summaries).toMatchObject([{ payment: { curr: { total: 50 }, prev: { total: 35 } } }]);
});

test.each([
  {
    case: 'one archive holds several parts of it',
    file: archive({
      'cur-1.csv': report(reportLine(12.344), reportLine(5, { account: '111' })),
      'cur-2.csv': report(reportLine(0.006, { resource: 'db' }), reportLine(100, { resource: 'db' })),
      '__MACOSX/._cur-1.csv': 'xattr',
    }),
    costs: 112.35,
  },
  {
    case: 'lines in its parts differ by their tags alone',
    file: archive({ 'cur-1.csv': taggedReport('web'), 'cur-2.csv': taggedReport('data') }),
    costs: 10,
  },
  {
    case: 'it refunds what was used in the month before',
    file: report(reportLine(12), reportLine(-2, { day: '2026-01-31', month: '2026-02', resource: 'db' })),
    costs: 10,
  },
  {
    case: 'it was downloaded twice',
    file: archive({ 'cur.csv': report(reportLine(7)), 'cur (1).csv': report(reportLine(7)), 'cur.csv.gz': 'packed' }),
    costs: 7,
  },
  {
    case: 'one of its lines stands there twice',
    file: [`identity/LineItemId,${reportHead}`, ...['a', 'b', 'a'].map(id => `${id},${reportLine(7)}`)].join('\n'),
    costs: 14,
  },
  {
    case: 'its resources cost less than a cent each',
    file: report(...Array.from({ length: 1000 }, (_, index) => reportLine(0.004, { resource: `i-${index}` }))),
    costs: 4,
  },
])('an uploaded report is all that its months cost: $case', async ({ file, costs }) => {
  const before = await payments('acc-ecv-asia', '2026-01');
  expect(await upload(file)).toBe('uploaded');
  expect(await payments('acc-ecv-asia')).toEqual({ 'Compute, "elastic"': costs });
  expect(await payments('acc-ecv-asia', '2026-01')).toEqual(before);
});

const half = new Uint8Array(160 * 1024 * 1024);

test.each([
  { case: 'costs written otherwise', file: report(reportLine(5), reportLine('"120,50"')), says: 'Line 3: "120,50" is' },
  { case: 'a cost that falls into two columns', file: report(reportLine('120,50')), says: 'Line 2: 9 columns' },
  { case: 'another currency', file: report(reportLine(5, { currency: 'TWD' })), says: 'Line 2: its cost is in TWD' },
  { case: 'no costs', file: archive({ 'a.csv': report(reportLine('')) }), says: 'Line 2 of "a.csv": "" is no amount' },
  { case: 'a day that is none', file: report(reportLine(5, { day: '2026-02-30' })), says: '"2026-02-30" is no day' },
  { case: 'another account alone', file: report(reportLine(5, { account: '111' })), says: '730144962805, but of 111' },
  { case: 'a part without a head', file: archive({ 'a.csv': report(reportLine(5)), 'b.csv': '1,2' }), says: '"b.csv"' },
  {
    case: 'a preliminary version beside the final one',
    file: archive({
      'early.csv': report(reportLine(5)),
      'final.csv': report(
        reportLine(6),
        ...['03', '04'].map(day => reportLine(7, { day: `2026-02-${day}`, resource: 'db' })),
      ),
    }),
    says: '"early.csv" and "final.csv" are versions of one report',
  },
  {
    case: 'a part that is packed otherwise',
    file: archive({ 'cur-1.csv': report(reportLine(5)), 'cur-2.csv.gz': 'packed' }),
    says: 'unpack "cur-2.csv.gz" first',
  },
  { case: 'something else', file: 'a,b\n1,2', says: 'This is no cost and usage report' },
  { case: 'a broken archive', file: Buffer.from('no archive'), says: 'The ZIP file cannot be read' },
  {
    case: 'an archive that grows beyond all bounds',
    file: zipSync({ 'a.csv': half, 'b.csv': half }),
    says: 'more than 300 MB',
  },
])('a report is refused as a whole: $case', async ({ file, says }) => {
  const before = await payments('acc-ecv-asia');
  expect(await upload(file)).toContain(says);
  expect(await payments('acc-ecv-asia')).toEqual(before);
});

test('a part of a report does not take the place of the others', async () => {
  expect(await upload(report(reportLine(5)), { name: 'cur-00001.csv' })).toBe('uploaded');
  const second = report(reportLine(6, { resource: 'db' }));
  expect(await upload(second, { name: 'cur-00002.csv' })).toContain('Pack all of its parts');
  // AWS packs each of them.
  const packed = archive({ 'cur-00002.csv': second });
  expect(await upload(packed, { name: 'cur-00002.csv.zip' })).toContain('Pack all of its parts');
  expect(sum(await payments('acc-ecv-asia'))).toBe(5);
  const first = archive({ 'cur-00001.csv': report(reportLine(5)) });
  expect(await upload(zipSync({ 'cur-00001.csv.zip': first, 'cur-00002.csv.zip': packed }))).toBe('uploaded');
  expect(sum(await payments('acc-ecv-asia'))).toBe(11);
});

test('reports that are uploaded at the same time wait for each other', async () => {
  const accountId = await addResold('Hurried');
  const months = ['2025-10', '2025-11', '2025-12', '2026-01'];
  const reports = months.map(month => report(reportLine(5, { day: `${month}-02`, resource: month })));
  const said = await Promise.all(reports.map(each => upload(each, { accountId })));
  expect(said).toEqual(months.map(() => 'uploaded'));
  // Of one month the last one counts, not their sum.
  await Promise.all(Array.from({ length: 4 }, () => upload(reports[0]!, { accountId })));
  expect(sum(await payments(accountId, months[0]))).toBe(5);
});

test('an upload names the accounts whose costs it leaves out, unless they are connected, too', async () => {
  await ask('PUT', 'prov/account', {
    name: 'Sandbox',
    type: 'ECloudValley',
    credential: { awsAccountId: '2222-2222-2222', token: 'secret' },
  });
  const others = ['222222222222', '333333333333'].map(account => reportLine(500, { account, day: '2025-09-03' }));
  const free = reportLine(0, { account: '444444444444', day: '2025-09-03' });
  const file = report(reportLine(5, { day: '2025-09-03' }), ...others, free);
  const form = `--x\r\nContent-Disposition: form-data; name="file"; filename="cur.csv"\r\n\r\n${file}\r\n--x--\r\n`;
  const { data } = await engine.call('POST', '/v1/qan/prov/account/acc-ecv-asia/raw/file', Buffer.from(form));
  expect(data.leftOut).toEqual(['333333333333']);
});

test('an upload leaves a locked month as it is', async () => {
  const before = await payments('acc-ecv-asia');
  await ask('POST', 'prov/account/acc-ecv-asia/bill/lock?month=2026-02');
  const file = report(reportLine(5), reportLine(5, { day: '2026-01-03' }));
  expect(await upload(file)).toBe('Nothing was changed: the bill is locked for 2026-02');
  await ask('POST', 'prov/account/acc-ecv-asia/bill/unlock?month=2026-02');
  expect(await payments('acc-ecv-asia')).toEqual(before);
});

test('the base currency keeps its worth', async () => {
  const set = (currencyCode: string, rateValue: number) =>
    ask('POST', 'exchange/override', { date: '2026-02', rateList: [{ currencyCode, rateValue }] });
  await expect(set('USD', 2)).rejects.toThrow('always worth 1');
  await set('EUR', 0.5);
  const { dataPlane } = await ask('GET', 'exchange');
  const { rateList } = dataPlane.exchangeSet.byDate.at(-2);
  expect(rateList.slice(0, 3)).toMatchObject([{ userRate: 1, overridden: false }, {}, { userRate: 0.5 }]);
});

test('an own exchange rate is listed as long as it is in force, however old its month', async () => {
  const months = async () => {
    const { byDate } = (await ask('GET', 'exchange')).dataPlane.exchangeSet;
    return byDate as { date: string; rateList: { currencyCode: string; rate: number; overridden: boolean }[] }[];
  };
  const set = (rateValue: number) =>
    ask('POST', 'exchange/override', { date: '2024-11', rateList: [{ currencyCode: 'EUR', rateValue }] });
  const before = await months();
  expect(before[0]!.date).toBe('2025-02-01');
  await set(0.5);
  const [oldest, ...later] = await months();
  expect([oldest!.date, later.length]).toEqual(['2024-11-01', before.length + 2]);
  const euro = oldest!.rateList.find(({ currencyCode }) => currencyCode === 'EUR')!;
  expect(euro.overridden).toBe(true);
  await set(euro.rate);
  expect(await months()).toEqual(before);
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

test('traffic costs what was agreed for its month, and a locked month keeps its price', async () => {
  const agree = (...prices: [start: string, end: string, price: number][]) =>
    ask('POST', 'prov/account/acc-baishan-films', {
      ext: { cdnPriceCNY: prices.map(([start, end, price]) => ({ start: `${start}-01`, end: `${end}-01`, price })) },
    });
  const costs = async () =>
    Promise.all(['2026-01', '2026-02'].map(async month => sum(await payments('acc-baishan-films', month))));
  await agree(['2000-01', '2099-01', 0.1]);
  const [january, february] = await costs();
  await agree(['2000-01', '2099-01', 0.1], ['2026-01', '2026-01', 0.2]);
  const [dearer, same] = await costs();
  expect(dearer).toBeCloseTo(january! * 2, 1);
  expect(same).toBe(february);

  await ask('POST', 'prov/account/acc-baishan-films/bill/lock?month=2026-01');
  await agree(['2000-01', '2099-01', 0.3]);
  const [locked, open] = await costs();
  expect(locked).toBe(dearer);
  expect(open).toBeCloseTo(february! * 3, 1);
});

test('a new CDN account is billed in the currency of its prices, which count for traffic alone', async () => {
  const { account } = await ask('PUT', 'prov/account', {
    name: 'Films',
    type: 'BaishanCloud',
    location: 'global',
    credential: { token: 'secret' },
  });
  expect(account.currency).toBe('CNY');
  const { 'Content Delivery': listed, ...others } = await payments(account.id);
  expect(others).toHaveProperty('Object Storage');
  await ask('POST', `prov/account/${account.id}`, {
    ext: { cdnPriceCNY: [{ start: '2000-01-01', end: '2099-01-01', price: 2 }] },
  });
  const { 'Content Delivery': agreed, ...same } = await payments(account.id);
  expect(agreed).toBeGreaterThan(listed!);
  expect(same).toEqual(others);
});

test('a Cloudflare contract bills traffic alone, from the next sync of a month on, and a fee includes some of it', async () => {
  const account = 'acc-cloudflare-edge';
  const set = (ext: object) => ask('POST', `prov/account/${account}`, { ext });
  const agree = (cdnPriceUSD: number, cdnBaseUsageGB = 0, cdnBaseAmount = 0) =>
    set({ price: [{ start: '2000-01-01', end: '2099-01-01', cdnPriceUSD, cdnBaseUsageGB, cdnBaseAmount }] });
  const sync = () => ask('POST', 'job/sync-bills', { accountIds: [account], timePeriod: february });
  const official = await payments(account);
  expect(Object.keys(official).length).toBeGreaterThan(1);

  await set({ billingMode: 'cdn-contract' });
  await agree(0.1);
  expect(await payments(account)).toEqual(official);
  await sync();
  const { CDN: traffic, ...others } = await payments(account);
  expect(others).toEqual({});
  await agree(0.1, 1000, 250);
  expect(await payments(account)).toEqual({ CDN: expect.closeTo(traffic! - 100 + 250, 2) });
  // Quiet days leave some of the included traffic, and give no money back for it.
  await agree(0.1, traffic! * 9.5);
  const view = { granularity: 'daily', groupBy: 'total', timePeriod: february, toCurrency: '' };
  const { bills } = (await ask('POST', `prov/account/${account}/bills`, view)).dataPlane;
  const days = bills.map(({ payment }: ABill) => payment.curr.total);
  expect(Math.min(...days)).toBe(0);
  expect(days.reduce((sum: number, day: number) => sum + day, 0)).toBeCloseTo(traffic! * 0.05, 1);
  await agree(0.1, 1e9, 250);
  expect(await payments(account)).toEqual({ CDN: 250 });

  await set({ billingMode: 'official' });
  expect(await payments(account)).toEqual({ CDN: 250 });
  await sync();
  expect(await payments(account)).toEqual(official);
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

test.each([
  { id: 'acc-aws-staging', of: 'what is charged by use' },
  { id: 'acc-huawei-data', of: 'a subscription that is yet to be renewed, too' },
])('an entered amount is all that its month is expected to cost, not of later ones: $of', async ({ id }) => {
  const account = `prov/account/${id}`;
  const expected = async (month: string, key?: string) => {
    const { dataPlane } = await ask('POST', `${account}/bills`, {
      granularity: 'monthly',
      groupBy: 'service',
      timePeriod: { start: month, end: month },
      includes: { dimensions: [] },
      toCurrency: '',
    });
    const [bill] = dataPlane.bills as ABill[];
    const group = key ? bill!.groups!.find(({ groupKey }) => groupKey.key === key) : bill;
    return group!.payment.est?.total ?? 0;
  };
  const [key] = Object.entries(await payments(id, '2026-03')).toSorted(([, a], [, b]) => b - a)[0]!;
  const [whole, part, april] = [await expected('2026-03'), await expected('2026-03', key), await expected('2026-04')];
  const enter = (disabled: boolean) =>
    ask('POST', `${account}/bill/override`, {
      timestamp: '2026-03',
      groupBy: 'service',
      overrides: [{ groupKey: key, payment: 9000, includes: { dimensions: [] }, disabled }],
    });
  await enter(false);
  expect(await expected('2026-03', key)).toBe(9000);
  expect(await expected('2026-03')).toBeCloseTo(whole - part + 9000, 1);
  expect(await expected('2026-04')).toBeCloseTo(april, 1);
  await enter(true);
});

test('a discount is expected for its own days alone', async () => {
  const account = 'prov/account/acc-aws-staging';
  const april = async () => (await billOf('acc-aws-staging', '2026-04'))!.payment.est!.total;
  const agree = (start: string, end: string) =>
    ask('PUT', `${account}/discount`, {
      type: 'PercentageStdType',
      enabled: true,
      duration: { start, end },
      detail: { discount: 0.5 },
    });
  const whole = await april();
  await agree('2026-03-10', '2026-03-31');
  expect(await april()).toBeCloseTo(whole, 0);
  await agree('2026-04-01', '2026-12-31');
  expect(await april()).toBeCloseTo(whole / 2, 0);
  const { discountList } = await ask('GET', `${account}/discount`);
  for (const { id } of discountList) await ask('DELETE', `${account}/discount/${id}`);
});

/** Changes what providers have charged. */
async function change(statement: string, values: unknown[]): Promise<void> {
  const client = new pg.Client({ ...postgres, host: '127.0.0.1', database: 'qan_demo' });
  await client.connect();
  await client.query(statement, values).finally(() => client.end());
}

test('credits that have ended are no longer expected to pay', async () => {
  const { account } = await ask('PUT', 'prov/account', {
    name: 'Clinic',
    type: 'AWS',
    credential: { accessKey: 'key', secretKey: 'secret' },
  });
  // Credits leave out what is bought once.
  await change(
    `update qan.items set cadence = 'once', first_day = '2026-03-05'
      where id = (select min(items.id) from qan.items join qan.records on account = number where records.id = $1)`,
    [account.id],
  );
  const unpaid = async (credited: string, share: number) => {
    await change(
      `update qan.charges set coupon = case when cadence = 'day' and ${credited} then round(invoice * $2::float8) else 0 end
        from qan.records, qan.items where charges.account = number and items.id = item and records.id = $1`,
      [account.id, share],
    );
    const { payment, invoice } = (await billOf(account.id, '2026-04'))!;
    return (payment.est?.total ?? 0) / invoice.est!.total;
  };
  for (const share of [1, 0.5]) {
    expect(await unpaid("day <= '2026-03-14'", share)).toBeCloseTo(1, 2);
    expect(await unpaid("day between '2026-03-02' and '2026-03-14'", share)).toBeCloseTo(1, 2);
    expect(await unpaid('true', share)).toBeCloseTo(1 - share, 2);
    // Each month they pay the same amount.
    const left = await unpaid('extract(day from day) < 25', share);
    const { invoice, payment } = (await billOf(account.id, '2026-02'))!;
    const { est } = (await billOf(account.id, '2026-04'))!.invoice;
    const paid = invoice.curr.total - payment.curr.total;
    expect(left).toBeCloseTo(1 - paid / est!.total, 1);
  }
  await ask('DELETE', `prov/account/${account.id}`);
});

test('the subscriptions behind a day to come make up what it is expected to cost, with its discount and rate, after credits', async () => {
  const account = 'prov/account/acc-ali-china';
  const credit = (share: string) =>
    change(
      `update qan.charges set coupon = round(invoice * ${share}) from qan.records, qan.items
        where charges.account = number and items.id = item and records.id = $1`,
      ['acc-ali-china'],
    );
  const date = '2026-04-05';
  const view = { groupBy: 'total', includes: { dimensions: [] }, toCurrency: 'EUR' };
  const duration = { start: '2026-04-01', end: '2026-04-30' };
  await ask('PUT', `${account}/discount`, {
    type: 'PercentageStdType',
    enabled: true,
    duration,
    detail: { discount: 0.5 },
  });
  await credit(`case when day <= '2026-03-14' then 1 else 0 end`);
  const days = { ...view, granularity: 'daily', timePeriod: { start: date, end: date } };
  const [day] = (await ask('POST', `${account}/bills`, days)).dataPlane.bills as ABill[];
  const span = { ...view, start: date, end: date, date, mode: 'estimate' };
  const list = async (page: number) =>
    (await ask('POST', `${account}/bills/subscription-calendar`, { ...span, page })).entries as { payment: number }[];
  const entries = [...(await list(1)), ...(await list(2))];
  expect(entries.length).toBeGreaterThan(20);
  const sum = entries.reduce((total, { payment }) => total + payment, 0);
  expect(sum).toBeCloseTo(day!.payment.est!.subscription, 2);
  await credit('items.coupon');
  const { discountList } = await ask('GET', `${account}/discount`);
  for (const { id } of discountList) await ask('DELETE', `${account}/discount/${id}`);
});

test('an amount that is entered for a group stays in the list when the charges of the group are cleared', async () => {
  const account = 'prov/account/acc-aws-staging';
  const dimensions = [{ key: 'service', values: ['Amazon RDS'] }];
  const entry = { groupKey: 'Amazon RDS', payment: 7, includes: { dimensions: [] }, disabled: false };
  await ask('POST', `${account}/bill/override`, { timestamp: '2026-02', groupBy: 'service', overrides: [entry] });
  await ask('POST', `${account}/bills/clear`, {
    timePeriod: { start: '2026-01', end: '2026-02' },
    includes: { dimensions },
  });
  expect((await payments('acc-aws-staging'))['Amazon RDS']).toBe(7);
  const { override } = await ask('POST', `${account}/bill/override/list`, { month: '2026-02', groupBy: 'service' });
  const stored = override.groups.filter((row: { paymentOverride: { exist: boolean } }) => row.paymentOverride.exist);
  expect(stored).toMatchObject([{ origin: { groupKey: { key: 'Amazon RDS' } }, paymentOverride: { value: 7 } }]);
  const byRegion = await ask('POST', `${account}/bill/override/list`, { month: '2026-02', groupBy: 'region' });
  expect(byRegion.override.elsewhere).toEqual([
    { groupBy: 'service', groupKey: 'Amazon RDS', payment: 7, includes: { dimensions: [] } },
  ]);

  // Who looks at the same costs in another way is told where they find it.
  const total = { groupKey: 'total', payment: 1, includes: { dimensions }, disabled: false };
  const again = ask('POST', `${account}/bill/override`, { timestamp: '2026-02', groupBy: 'total', overrides: [total] });
  await expect(again).rejects.toThrow('"total" has costs in common with "Amazon RDS" (by service)');
});

test('an amount entered for a month without a bill waits for it, which is told', async () => {
  const accountId = await addResold('Late');
  const account = `prov/account/${accountId}`;
  await upload(report(reportLine(5)), { accountId });
  const entry = { groupKey: 'Compute, "elastic"', payment: 7, includes: { dimensions: [] }, disabled: false };
  await ask('POST', `${account}/bill/override`, { timestamp: '2026-03', groupBy: 'service', overrides: [entry] });
  const awaitsBill = async () =>
    (await ask('POST', `${account}/bill/override/list`, { month: '2026-03', groupBy: 'service' })).override.awaitsBill;
  expect(await awaitsBill()).toBe(true);
  expect(await billOf(accountId, '2026-03')).toMatchObject({ noData: true });
  await upload(report(reportLine(5, { day: '2026-03-03' })), { accountId });
  expect(await awaitsBill()).toBe(false);
  expect(sum(await payments(accountId, '2026-03'))).toBe(7);
});

test('an amount entered for a service that had more refunded than charged leaves its refunds alone', async () => {
  expect(await upload(report(reportLine(5), reportLine(-20, { resource: 'db' })))).toBe('uploaded');
  const enter = (disabled: boolean) =>
    ask('POST', 'prov/account/acc-ecv-asia/bill/override', {
      timestamp: '2026-02',
      groupBy: 'total',
      overrides: [{ groupKey: 'total', payment: 100, includes: { dimensions: [] }, disabled }],
    });
  await enter(false);
  expect(await payments('acc-ecv-asia', '2026-02', 'resource')).toEqual({ web: 120, db: -20 });
  await enter(true);
});

test('an upload leaves out what is to be skipped', async () => {
  const skip = (dimensions: BillIncludes['dimensions']) =>
    ask('POST', 'prov/account/acc-ecv-asia/bill/skip', { includes: { dimensions } });
  await skip([{ key: 'resource', values: ['db'] }]);
  expect(await upload(report(reportLine(5), reportLine(3, { resource: 'db' })))).toBe('uploaded');
  expect(sum(await payments('acc-ecv-asia'))).toBe(5);
  await skip([]);
});

test('days that come later leave alone locked and uploaded months, and what is to be skipped; a sync after that brings them', async () => {
  const [mini, staging, data] = ['acc-tencent-mini', 'acc-aws-staging', 'acc-huawei-data'];
  const includes = { dimensions: [{ key: 'service', values: ['Cloud Servers'] }] };
  await ask('POST', `prov/account/${mini}/bill/skip`, { includes });
  const march = { start: '2026-03', end: '2026-03' };
  const whole = await payments(data, '2026-03');
  const [cleared] = Object.entries(whole).toSorted(([, one], [, other]) => other - one)[0]!;
  const clear = { timePeriod: march, includes: { dimensions: [{ key: 'service', values: [cleared] }] } };
  await ask('POST', `prov/account/${data}/bills/clear`, clear);
  await ask('POST', `prov/account/${staging}/bill/lock?month=2026-03`);
  await ask('POST', 'prov/account/acc-aws-shop/lock');
  await ask('POST', 'prov/account/acc-gcp-data/bill/lock?month=2026-04');
  await ask('POST', 'prov/account/acc-agora-live', { cronSpec: { enabled: false } });
  expect(await upload(report(reportLine(5, { day: '2026-03-02' })))).toBe('uploaded');
  const expectedIn = async (month: string) => (await billOf(staging, month))!.payment.est!.total;
  const usual = await expectedIn('2026-04');
  const [{ 'Cloud Servers': servers, ...others }, locked] = [
    await payments(mini, '2026-03'),
    await payments(staging, '2026-03'),
  ];
  await engine.stop();
  engine = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-04-02' });
  await engine.signIn();
  const { 'Cloud Servers': sameServers, ...moreOthers } = await payments(mini, '2026-03');
  expect(sameServers).toBe(servers);
  expect(sum(moreOthers)).toBeGreaterThan(sum(others));
  expect((await payments(data, '2026-03'))[cleared]).toBeGreaterThan(whole[cleared]!);
  expect(await payments(staging, '2026-03')).toEqual(locked);
  expect(await isKnown(staging, '2026-03-31', '2026-04-01')).toEqual([false, true]);
  // Who looks at the locked month later must hear that it isn't all.
  expect(await expectedIn('2026-03')).toBeGreaterThan(sum(locked) * 1.2);
  expect(await billOf(staging, '2026-03')).toMatchObject({ isCutByLock: true });
  expect(await billOf(staging, '2026-04')).toMatchObject({ isPreviousCut: true });
  expect((await expectedIn('2026-04')) / usual).toBeGreaterThan(0.8);
  expect(sum(await payments('acc-ecv-asia', '2026-03'))).toBe(5);

  await ask('POST', `prov/account/${staging}/bill/unlock?month=2026-03`);
  // Unlocking alone brings nothing.
  expect(await expectedIn('2026-03')).toBeGreaterThan(sum(locked) * 1.2);
  await ask('POST', 'job/sync-bills', { accountIds: [staging], timePeriod: march });
  expect(sum(await payments(staging, '2026-03'))).toBeGreaterThan(sum(locked) * 1.2);
  expect(await expectedIn('2026-03')).toBeCloseTo(sum(await payments(staging, '2026-03')), 2);
  expect(await isKnown(staging, '2026-03-31', '2026-04-01')).toEqual([true, true]);

  // What comes while an account is locked is unknown, not free.
  const april = { start: '2026-04', end: '2026-04' };
  expect(await isKnown('acc-aws-shop', '2026-03-18', '2026-03-19')).toEqual([true, false]);
  expect(await isKnown('acc-gcp-data', '2026-03-31', '2026-04-01')).toEqual([true, false]);
  await ask('POST', 'prov/account/acc-aws-shop/unlock');
  await ask('POST', 'job/sync-bills', { accountIds: ['acc-aws-shop'], timePeriod: april });
  expect(await isKnown('acc-aws-shop', '2026-03-19', '2026-04-01')).not.toContain(false);
  expect(sum(await payments('acc-aws-shop', '2026-03'))).toBeGreaterThan(30_000);

  // Nor does anything come by itself to an account whose automatic sync is off.
  expect(await isKnown('acc-agora-live', '2026-03-18', '2026-03-19')).toEqual([true, false]);
  await ask('POST', 'job/sync-bills', { accountIds: ['acc-agora-live'] });
  expect(await isKnown('acc-agora-live', '2026-03-19', '2026-04-01')).not.toContain(false);

  // Or whose credentials are refused, until there are new ones.
  const office = 'acc-azure-office';
  expect(await isKnown(office, '2026-03-18', '2026-03-19')).toEqual([true, false]);
  expect(await billOf(office, '2026-04')).toMatchObject({ noData: true, isPreviousCut: true });
  await ask('POST', `prov/account/${office}`, { credential: { tenant: 't', appId: 'a', password: 'new' } });
  await ask('POST', 'job/r-azure-office-expired/retry');
  expect(await isKnown(office, '2026-03-19', '2026-04-01')).not.toContain(false);
});

test('a month that is over lacks what was not uploaded of it, until a later report tells', async () => {
  const { accountList } = await ask('GET', 'prov/account');
  const { id: accountId } = accountList.find(({ name }: { name: string }) => name === 'Weekly');
  const ends = () =>
    Promise.all([isKnown(accountId, '2026-03-07', '2026-03-08'), isKnown(accountId, '2026-03-31', '2026-04-01')]);
  expect(await ends()).toEqual([
    [true, false],
    [false, false],
  ]);
  expect(await upload(report(reportLine(10, { day: '2026-04-01' })), { accountId })).toBe('uploaded');
  expect(await ends()).toEqual([
    [true, false],
    [false, true],
  ]);
  expect(await upload(report(...week), { accountId })).toBe('uploaded');
  expect(await ends()).toEqual([
    [true, true],
    [true, true],
  ]);
});

const sum = (amounts: Record<string, number>) => Object.values(amounts).reduce((total, amount) => total + amount, 0);
