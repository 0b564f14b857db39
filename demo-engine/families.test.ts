import { read, utils } from '@e965/xlsx';
import pg from 'pg';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ABill, BillGroup, BillIncludes, PBill } from '#common/billRecords.ts';
import { sampleSecret } from './sample/accounts.ts';
import { startDemoEngine, type TestEngine } from './testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from './testing/startPostgres.ts';

const today = '2026-03-18';

let postgres: TestPostgres;
let engine: TestEngine;
let colleague: TestEngine;

beforeAll(async () => {
  postgres = await startPostgres();
  // Summer time begins at midnight there.
  const environment = { TESVO_DEMO_TODAY: today, RK_POSTGRES_0_DATABASE_0_PARAMS_0: 'TimeZone=America/Santiago' };
  const start = (TZ: string) => startDemoEngine(postgres, { ...environment, TZ });
  [engine, colleague] = await Promise.all([start('UTC'), start('Asia/Shanghai')]);
  await engine.signIn();
  await colleague.signIn('colleague@example.com');
});

afterAll(async () => {
  await engine?.stop();
  await colleague?.stop();
  await postgres?.stop();
});

type Query = {
  start?: string;
  end?: string;
  groupBy?: string;
  toCurrency?: string;
  includes?: BillIncludes;
  skipRows?: boolean;
};

async function bills(accountId: string, { start = '2026-02', end = start, ...rest }: Query): Promise<ABill[]> {
  const answer = await engine.call('POST', `/v1/qan/prov/account/${accountId}/bills`, {
    granularity: start.length === 10 ? 'daily' : 'monthly',
    groupBy: 'total',
    timePeriod: { start, end },
    includes: { dimensions: [] },
    toCurrency: '',
    ...rest,
  });
  if (answer.code !== 0) throw Object.assign(new Error(answer.error!.message), { status: answer.status });
  return answer.data.dataPlane.bills;
}

type K8sRow = Pick<ABill, 'payment'> & { isIdle: boolean; resourceId: string; nodeInstanceId: string };

const paid = (list: { payment: ABill['payment'] }[]) => list.reduce((sum, { payment }) => sum + payment.curr.total, 0);

test.each([
  { accountId: 'acc-aws-shop', toCurrency: '' },
  { accountId: 'acc-ali-china', toCurrency: 'EUR' },
  { accountId: 'acc-azure-office', toCurrency: 'JPY' },
])(
  'the bill of $accountId is the same to the cent however it is cut ($toCurrency)',
  async ({ accountId, toCurrency }) => {
    const [month] = await bills(accountId, { toCurrency });
    const total = month!.payment.curr.total;
    expect(total).toBeGreaterThan(1000);
    expect(paid(await bills(accountId, { start: '2026-02-01', end: '2026-02-28', toCurrency }))).toBeCloseTo(total, 2);
    for (const groupBy of ['service', 'region', 'tag::team', 'vtag::Product', 'vtag::环境']) {
      const [bill] = await bills(accountId, { groupBy, toCurrency });
      expect(paid(bill!.groups!)).toBeCloseTo(total, 2);
      expect(paid(bill!.groups!.flatMap(group => group.rows!))).toBeCloseTo(total, 2);
    }
  },
);

test('a filter by a tag alone leaves what carries it, whatever the bill is grouped by', async () => {
  const [byTeam] = await bills('acc-aws-shop', { groupBy: 'tag::team' });
  const tagged = paid(byTeam!.groups!.filter(({ groupKey }) => groupKey.key !== 'N/A'));
  expect(tagged).toBeLessThan(paid([byTeam!]) - 100);
  const includes = { dimensions: [], tag: { key: 'team', values: [] } };
  for (const groupBy of ['total', 'service', 'tag::team']) {
    expect(paid(await bills('acc-aws-shop', { groupBy, includes }))).toBeCloseTo(tagged, 2);
  }
});

test('tells what is posted from what is still to come', async () => {
  const days = await bills('acc-aws-shop', { start: '2026-03-17', end: '2026-03-20' });
  expect(days.map(({ noData }) => noData)).toEqual([false, false, true, true]);
  expect(days[1]!.payment.prev).toEqual(days[0]!.payment.curr);
  expect(days[1]!.payment.curr.total).toBeGreaterThan(100);
  expect(days[3]!.payment.curr.total).toBe(0);
  expect(days[3]!.payment.est!.total).toBeGreaterThan(100);

  const march = (await bills('acc-aws-shop', { start: '2026-03' }))[0]!.payment;
  const toCome = await bills('acc-aws-shop', { start: '2026-03-19', end: '2026-03-31' });
  expect(march.est!.total).toBeCloseTo(
    march.curr.total + toCome.reduce((sum, { payment }) => sum + payment.est!.total, 0),
    1,
  );

  // What is charged by the month comes once, also after a short February.
  const subscriptions = async (start: string) => (await bills('acc-tencent-mini', { start }))[0]!.payment;
  const charged = (await subscriptions('2026-03-18')).curr.subscription;
  expect(charged).toBeGreaterThan(100);
  expect((await subscriptions('2026-04-18')).est!.subscription).toBe(charged);

  // This provider bills the month alone, and a payment of nothing isn't told.
  const [day] = await bills('acc-linode-status', { start: '2026-02-03' });
  expect([day!.noData, day!.groups, day!.payment.est]).toEqual([true, null, undefined]);
  // Before the first charges there are no bills.
  expect(await bills('acc-aws-shop', { start: '2001-01' })).toEqual([]);
  expect((await bills('acc-linode-status', {}))[0]!.payment.curr.total).toBeGreaterThan(10);
});

test('what accounts cost in their own currency is the same from the month itself and from the one after it', async () => {
  const inYuan = async (month: string) => {
    const { data } = await engine.call('POST', '/v1/qan/prov/bill', { month, toCurrency: 'EUR' });
    return data.dataPlane.bill.byCurrency.find(({ currency }: { currency: string }) => currency === 'CNY').payment;
  };
  expect((await inYuan('2026-02')).prev.total).toBeCloseTo((await inYuan('2026-01')).curr.total, 1);
});

test('a bill of all accounts holds each month’s own costs, also where the period begins before the first', async () => {
  const costs = async (start: string, end: string) => {
    const query = { granularity: 'monthly', timePeriod: { start, end }, groupBy: 'total', toCurrency: 'EUR' };
    const { data } = await engine.call('POST', '/v1/qan/prov/bills', query);
    return (data.dataPlane.bills as PBill[]).map(({ payment }) => payment.curr.total);
  };
  const [february, march] = await costs('2025-02', '2025-03');
  expect(await costs('2025-01', '2025-03')).toEqual([0, february, march]);
});

test.each([
  { month: '2026-02', groupBy: 'tag::team', title: 'team', remarks: [] },
  {
    month: '2026-03',
    groupBy: 'total',
    title: 'Group',
    remarks: [expect.stringMatching(/^As of 2026-03-\d\d, before/)],
  },
])(
  'the spreadsheet of $month by $groupBy says so, and whether the month still runs',
  async ({ remarks, title, ...query }) => {
    const { bytes } = await engine.call(
      'GET',
      `/v1/qan/prov/account/acc-aws-shop/bill/excel?${new URLSearchParams(query).toString()}&currency=EUR`,
    );
    const { Sheets, SheetNames } = read(bytes);
    const [head, ...groups] = utils.sheet_to_json<string[]>(Sheets[SheetNames[0]!]!, { header: 1 });
    expect([head![0], head!.at(-1)]).toEqual([title, 'Payment (EUR)']);
    const names = groups.map(([name]) => name);
    expect(names).toContain(query.groupBy === 'total' ? 'total' : 'platform');
    expect(names.slice(names.indexOf('Total'))).toEqual(['Total', ...remarks]);
  },
);

test('the spreadsheet of all accounts names accounts and services as the page does, and tells those of one name apart', async () => {
  const { bytes } = await engine.call('POST', '/v1/qan/prov/bill/excel', { month: '2026-02' });
  const { Sheets, SheetNames } = read(bytes);
  const rows = utils.sheet_to_json<string[]>(Sheets[SheetNames[0]!]!, { header: 1 });
  const named = (column: number) => [...new Set(rows.map(row => row[column]))];
  expect(named(0)).toEqual(expect.arrayContaining(['Data platform (acc-gcp-data)', 'Data platform (acc-huawei-data)']));
  expect(named(0)).toContain('Larkfield Shop');
  expect(named(2)).toContain('ApsaraDB RDS');
});

test('the spreadsheet of an organisation names nobody for what others bear since the month before', async () => {
  // January has a split of its own.
  const { bytes } = await engine.call('POST', '/v1/qan/domain/org-larkfield/bill/excel', { month: '2026-02' });
  const { Sheets, SheetNames } = read(bytes);
  const [, ...rows] = utils.sheet_to_json<unknown[]>(Sheets[SheetNames[0]!]!, { header: 1 }).slice(0, -2);
  const shares = Map.groupBy(rows, ([_unit, account, _provider, group]) => `${String(account)}: ${String(group)}`);
  const excessive = [...shares].filter(([, parts]) => parts.reduce((sum, part) => sum + Number(part[4]), 0) > 1.001);
  expect(rows.length).toBeGreaterThan(20);
  expect(excessive).toEqual([]);
  expect(rows.filter(row => row.slice(4).every(cell => cell === 0))).toEqual([]);
});

test('spreadsheets say whose payment was entered by hand, which would look like a coupon of the provider', async () => {
  const path = '/v1/qan/prov/account/acc-azure-office';
  const enter = async (disabled: boolean) => {
    const overrides = [{ groupKey: 'SQL Database', payment: 1000, includes: { dimensions: [] }, disabled }];
    await engine.call('POST', `${path}/bill/override`, { timestamp: '2026-01', groupBy: 'service', overrides });
  };
  const remarksOf = async (...file: [method: string, path: string, body?: object]) => {
    const { Sheets, SheetNames } = read((await engine.call(...file)).bytes);
    const rows = utils.sheet_to_json<unknown[]>(Sheets[SheetNames[0]!]!, { header: 1 });
    return rows.map(([text]) => String(text)).filter(text => text.includes('by hand'));
  };
  await enter(false);
  for (const [month, remarks] of [
    ['2026-01', ['Payment entered by hand, with the difference as coupon: Larkfield Office IT']],
    ['2026-02', []],
  ] as const) {
    expect(await remarksOf('GET', `${path}/bill/excel?month=${month}`)).toEqual(remarks);
    expect(await remarksOf('GET', `${path}/usage/excel?month=${month}`)).toEqual(remarks);
    expect(await remarksOf('POST', '/v1/qan/prov/bill/excel', { month })).toEqual(remarks);
    expect(await remarksOf('POST', '/v1/qan/domain/org-larkfield/bill/excel', { month })).toEqual(remarks);
  }
  await enter(true);
});

test('spreadsheets of two accounts of one name, in two currencies or by two groupings have names of their own', async () => {
  const fileOf = async (path: string) =>
    (await engine.call('GET', `/v1/qan/prov/account/${path}&month=2026-02`)).headers.get('content-disposition');
  const files = ['bill', 'usage'].flatMap(kind =>
    ['acc-gcp-data', 'acc-huawei-data'].flatMap(id =>
      ['USD', 'EUR'].map(code => `${id}/${kind}/excel?currency=${code}`),
    ),
  );
  files.push(...['tag', 'vtag'].map(kind => `acc-gcp-data/bill/excel?currency=USD&groupBy=${kind}::team`));
  expect(new Set(await Promise.all(files.map(fileOf))).size).toBe(files.length);
});

test('an account’s cost flow calls its services as its bill does', async () => {
  const { data } = await engine.call('POST', '/v1/qan/prov/account/acc-azure-office/bills/sankey', {
    granularity: 'monthly',
    timePeriod: { start: '2026-02', end: '2026-02' },
    groupBy: 'region',
    toCurrency: '',
    includes: { dimensions: [] },
    billType: 'payment',
  });
  const labels = data.dataPlane.sankey.data.map(({ label }: { label: string }) => label);
  expect(labels).toEqual(expect.arrayContaining(['Larkfield Office IT', 'West Europe', 'SQL Database']));
});

test('filters narrow totals, groups, resources and usage alike', async () => {
  const includes: BillIncludes = {
    dimensions: [
      { key: 'service', values: ['Amazon EC2', 'Amazon RDS'] },
      { key: 'region', values: ['eu-central-1'] },
    ],
    tag: { key: 'team', values: ['payments'] },
  };
  const path = '/v1/qan/prov/account/acc-aws-shop';
  const [bill] = await bills('acc-aws-shop', { groupBy: 'service', includes });
  expect(bill!.groups!.map(({ groupKey }) => groupKey.key).sort()).toEqual(['Amazon EC2', 'Amazon RDS']);
  const total = bill!.payment.curr.total;
  expect(total).toBeGreaterThan(100);

  const scope = { paginator: { page: 1, pageSize: 500 } };
  const resources = { timestamp: '2026-02', granularity: 'monthly', toCurrency: '', includes, scope };
  const { summaries } = (await engine.call('POST', `${path}/list-resource-bill-summary`, resources)).data;
  expect(paid(summaries)).toBeCloseTo(total, 2);
  expect(summaries.length).toBe(bill!.groups!.reduce((sum, group) => sum + group.resourceCount!, 0));

  // A resource counts wherever it was charged, also where its groups divide the resources themselves.
  for (const groupBy of ['sku', 'chargeType']) {
    const [lines] = await bills('acc-gcp-data', { groupBy });
    expect(lines!.groups!.filter(group => !group.resourceCount && group.payment.curr.total)).toEqual([]);
  }

  const usage = {
    granularity: 'monthly',
    timePeriod: { start: '2026-02', end: '2026-02' },
    groupBy: 'total',
    includes,
  };
  const { usageList } = (await engine.call('POST', `${path}/bill/usage/v2`, usage)).data;
  const rows = usageList[0].byGroup as { chargeItemCode: string; bill: ABill }[];
  expect(paid(rows.map(({ bill: amounts }) => amounts))).toBeCloseTo(total, 2);

  const { chargeItemCode } = rows[0]!;
  const ofItem = { ...resources, chargeItemCode };
  const { summaries: charged } = (await engine.call('POST', `${path}/list-resource-bill-summary`, ofItem)).data;
  const alike = rows.filter(row => row.chargeItemCode === chargeItemCode);
  expect(paid(charged)).toBeCloseTo(paid(alike.map(({ bill: amounts }) => amounts)), 2);
});

test('the list of resources that lack a tag holds those of the filtered bill, also where another tag filters it', async () => {
  const includes: BillIncludes = { dimensions: [], tag: { key: 'team', values: ['payments'] } };
  const [bill] = await bills('acc-aws-shop', { start: '2026-03', groupBy: 'tag::project', includes });
  const { text, headers } = await engine.call('POST', '/v1/qan/prov/account/acc-aws-shop/bills/untagged-resource-csv', {
    granularity: 'monthly',
    tagKey: 'project',
    timestamp: '2026-03',
    includes,
  });
  // The month isn't over.
  expect(headers.get('content-disposition')).toContain(`_untagged_project_2026-03_as_of_${today}.csv`);
  const lines = text.trim().split('\r\n').slice(1);
  const sumOf = (column: number) => lines.reduce((sum, line) => sum + Number(line.split(',').at(column)), 0);
  expect(bill!.payment.curr.total).toBeGreaterThan(0);
  expect(sumOf(-1)).toBeCloseTo(bill!.payment.curr.total, 2);
  expect(sumOf(-2)).toBeCloseTo(bill!.invoice.curr.total, 2);
});

test('what has only an entered amount in a month is among its resources', async () => {
  const [accountId, month] = ['acc-aws-staging', '2025-09'];
  const path = `/v1/qan/prov/account/${accountId}`;
  const includes: BillIncludes = { dimensions: [{ key: 'service', values: ['Amazon EBS'] }] };
  const total = async () => (await bills(accountId, { start: month, includes }))[0]!.payment.curr.total;
  expect(await total()).toBe(0);
  const enter = (disabled: boolean) =>
    engine.call('POST', `${path}/bill/override`, {
      timestamp: month,
      groupBy: 'service',
      overrides: [{ groupKey: 'Amazon EBS', payment: 5, includes: { dimensions: [] }, disabled }],
    });
  expect((await enter(false)).code).toBe(0);
  expect(await total()).toBe(5);
  const period = { timestamp: month, granularity: 'monthly' };
  const { text } = await engine.call('POST', `${path}/bills/untagged-resource-csv`, {
    ...period,
    tagKey: 'nobody-has-it',
    includes,
  });
  expect(text).toMatch(/,5\r\n$/);
  const { data } = await engine.call('POST', `${path}/list-resource-bill-summary`, { ...period, includes, scope: {} });
  expect(data.summaries.map((resource: ABill) => resource.payment.curr.total)).toEqual([5]);
  expect((await enter(true)).code).toBe(0);
  expect(await total()).toBe(0);
});

test('names from outside never reach the database as SQL', async () => {
  const attack = "'; drop table charges; --";
  const before = await bills('acc-aws-shop', {});
  await expect(bills('acc-aws-shop', { groupBy: attack })).rejects.toMatchObject({ status: 400 });
  await expect(bills('acc-aws-shop', { groupBy: 'constructor' })).rejects.toMatchObject({ status: 400 });
  for (const groupBy of [`tag::${attack}`, 'tag::constructor']) {
    const [tagged] = await bills('acc-aws-shop', { groupBy });
    expect(tagged!.groups!.map(({ groupKey }) => groupKey.key)).toEqual(['N/A']);
  }
  const [none] = await bills('acc-aws-shop', { includes: { dimensions: [{ key: 'service', values: [attack] }] } });
  expect(none!.payment.curr.total).toBe(0);

  const page = (scope: object) =>
    engine.call('POST', '/v1/qan/prov/account/acc-aws-shop/list-resource-bill-summary', {
      timestamp: '2026-02',
      granularity: 'monthly',
      scope,
    });
  expect((await page({ sort: { column: attack, desc: true } })).status).toBe(400);
  expect((await page({ globalFilter: { query: attack } })).data.total).toBe(0);
  expect((await engine.call('GET', '/v1/qan/prov/account/%00')).status).toBe(400);
  expect((await engine.call('GET', '/v1/qan/anomaly/summary?month=soon')).status).toBe(400);
  expect(await bills('acc-aws-shop', {})).toEqual(before);
});

test('a cluster’s costs are those of its resources, however they are cut', async () => {
  const k8s = async (call: string, body: object) =>
    (await engine.call('POST', `/v1/qan/prov/account/acc-ali-china/k8s/${call}`, { toCurrency: 'USD', ...body })).data;
  const month = '2026-02';
  const { clusters } = await k8s('clusters', { month });
  const { clusterId, total, idle } = clusters[0];
  const { bills: rows } = (await k8s('bills', { month, clusterId })) as { bills: K8sRow[] };
  expect(paid(rows)).toBeCloseTo(total.curr.total, 2);
  expect(paid(rows.filter(({ isIdle }) => isIdle))).toBeCloseTo(idle.total, 2);

  const parts = Map.groupBy(rows, row => row.resourceId || row.nodeInstanceId);
  const { rbills } = await k8s('rbills', { month, resourceIds: [...parts.keys()] });
  expect(rbills).toHaveLength(parts.size);
  for (const bill of rbills) expect(paid(parts.get(bill.resourceId)!)).toBeCloseTo(bill.payment.curr.total, 2);

  // Charts ask for every month up to its 31st day.
  const days = { clusterId, granularity: 'daily', from: `${month}-01`, to: `${month}-31` };
  for (const grouping of [{}, { groupBy: 'product' }, { groupBy: 'label', labelKey: 'team' }]) {
    const { trend } = await k8s('groupBy' in grouping ? 'trend-grouped' : 'trend', { ...days, ...grouping });
    expect(new Set(trend.map((point: { timestamp: string }) => point.timestamp)).size).toBe(28);
    expect(trend.reduce((sum: number, point: { total: number }) => sum + point.total, 0)).toBeCloseTo(paid(rows), 2);
  }
});

test('two engines on one database share the work and see each other at it', async () => {
  type Job = { createdAt: string; accountList: { id: string }[] };
  const jobs = (await engine.call('GET', '/v1/qan/job/recent')).data as { active: Job[]; recent: Job[] };
  const synced = [...jobs.active, ...jobs.recent]
    .filter(({ createdAt }) => Date.parse(createdAt) > Date.now() - 3_600_000)
    .flatMap(({ accountList }) => accountList.map(({ id }) => id));
  expect(synced).toContain('acc-aws-shop');
  expect(synced).toEqual([...new Set(synced)]);

  const credential = { accessKey: 'a', secretKey: 'very secret' };
  const body = { name: 'Tents', type: 'UCloud', location: 'china', defaultGroupBy: 'service', credential, ext: {} };
  const refused = await engine.call('PUT', '/v1/qan/prov/account', {
    ...body,
    credential: { ...credential, secretKey: 'wrong' },
  });
  expect(refused.error!.details).toMatchObject({ provider: 'UCloud', providerCode: 'InvalidClientTokenId' });

  const { id } = (await engine.call('PUT', '/v1/qan/prov/account', body)).data.account;
  expect((await bills(id, {}))[0]!.payment.curr.total).toBeGreaterThan(100);
  await engine.call('POST', `/v1/qan/prov/account/${id}`, { name: 'Tents and tarps', cronSpec: { enabled: false } });
  const { account } = (await colleague.call('GET', `/v1/qan/prov/account/${id}`)).data;
  expect(account).toMatchObject({ name: 'Tents and tarps', cronSpec: { enabled: false, scheduled: true } });
  expect(JSON.stringify(account)).not.toContain('very secret');

  const { active } = (await colleague.call('GET', '/v1/qan/job/recent')).data;
  const job = active.find((running: { accountList: { id: string }[] }) =>
    running.accountList.some(entry => entry.id === id),
  );
  expect(job).toMatchObject({ type: 'SyncBills', progress: { total: 3 } });
  await colleague.call('POST', `/v1/qan/job/${job.id}/cancel`);
  expect((await engine.call('GET', `/v1/qan/job/${job.id}`)).data.job.state).toBe('canceled');

  await colleague.call('DELETE', `/v1/qan/prov/account/${id}`);
  expect((await engine.call('GET', `/v1/qan/prov/account/${id}`)).status).toBe(404);
});

test('the file of all accounts holds no secret, nor one that an address has in it', async () => {
  const server = { endpoint: 'https://reader:pa:ss@w0rd@metrics.example:9090/a@b', token: 'a-token' };
  await engine.call('POST', '/v1/qan/prov/account/acc-ali-china', { ext: { k8sProm: { c1: server } } });
  const { text } = await engine.call('GET', '/v1/qan/prov/account/download');
  expect(text).toContain('endpoint: https://reader:******@metrics.example:9090/a@b');
  expect(text).not.toMatch(/w0rd|a-token/);
});

test('raw bills are fetched from a bucket by an address that is good for one file', async () => {
  const root = '/v1/qan/export/bill';
  const list = async (accountId: string) =>
    (await engine.call('GET', `${root}?accountId=${accountId}`)).data.billExportList as { id: string }[];
  const [archive] = await list('acc-aws-shop');
  const { id, ...config } = archive!;
  expect(config).toMatchObject({ secretKey: '******' });
  const files = async (nextToken: string, on = engine) =>
    (
      await on.call('POST', `${root}/${id}/files`, {
        pageCount: 10,
        nextToken,
        prefix: '',
        accountId: 'acc-aws-shop',
      })
    ).data;
  const first = await files('qan-first');
  const last = await files(first.nextToken);
  expect([first.billExportFileList.length, last.billExportFileList.length, last.nextToken]).toEqual([10, 4, '']);

  const file = first.billExportFileList[1];
  // Each reads by their own clock when it was written.
  const [, theirs] = (await files('qan-first', colleague)).billExportFileList;
  expect(Date.parse(theirs.lastModified) - Date.parse(file.lastModified)).toBe(8 * 3_600_000);
  const { url } = (await engine.call('GET', `${root}/${id}/files/url?fileKey=${encodeURIComponent(file.key)}`)).data;
  const bytes = Buffer.from(await (await fetch(url)).arrayBuffer());
  expect(bytes.length).toBe(file.size);
  // Without the mark, spreadsheet programs misread all letters but English ones.
  expect(bytes.toString()).toMatch(/^\uFEFFMonth,[^]*\r\n2026-02,Amazon EC2,/);
  expect((await fetch(url.replace('2026-02', '2026-01'))).status).toBe(403);

  // Of a corrected month one sees that its file is the new one.
  const timePeriod = { start: '2025-11', end: '2025-12' };
  await engine.call('POST', '/v1/qan/job/export-bills', { accountIds: ['acc-aws-shop'], timePeriod });
  const writtenIn = new Map<string, number>(
    (await files('qan-first')).billExportFileList.map((each: { shortKey: string; lastModified: string }) => [
      each.shortKey.slice(-11, -4),
      Date.parse(each.lastModified),
    ]),
  );
  expect(writtenIn.get('2025-11')).toBe(writtenIn.get('2025-12'));
  expect(writtenIn.get('2025-10')).toBeLessThan(writtenIn.get('2025-11')!);

  const save = (change: object) => engine.call('POST', `${root}/${id}`, { ...config, ...change });
  expect((await save({ accessKey: 'wrong' })).error!.message).toContain('refused');
  expect((await save({ bucket: 'No Bucket' })).error!.message).toContain('There is no bucket "No Bucket"');
  expect((await save({ accountIds: ['acc-ali-china'] })).data.billExport.accountIds).toEqual(['acc-ali-china']);
  expect(await list('acc-aws-shop')).toEqual([]);
});

test('an AWS account that was connected for the wrong region is billed in the right one’s currency once it is moved', async () => {
  const credential = { accessKey: 'AKIA', secretKey: 'secret' };
  const body = { name: 'Tea house', type: 'AWS', location: 'global', defaultGroupBy: 'service', credential, ext: {} };
  const { id } = (await engine.call('PUT', '/v1/qan/prov/account', body)).data.account;
  const currency = async () => (await bills(id, {}))[0]!.currency;
  expect(await currency()).toBe('USD');
  await engine.call('POST', `/v1/qan/prov/account/${id}`, { location: 'china' });
  expect(await currency()).toBe('CNY');
  await engine.call('DELETE', `/v1/qan/prov/account/${id}`);
});

test('an account’s expired secret is told until a new one is entered', async () => {
  const account = '/v1/qan/prov/account/acc-azure-office';
  const health = async () => (await engine.call('GET', `${account}/cred-health`)).data.health.code;
  const job = '/v1/qan/job/r-azure-office-expired';
  expect(await health()).toBe('InvalidClientSecret');
  await engine.call('POST', `${job}/retry`);
  await expect.poll(async () => (await engine.call('GET', job)).data.job.state, { timeout: 5000 }).toBe('failed');
  // Nor do later jobs put it out of sight.
  const others = Array.from({ length: 30 }, () =>
    engine.call('POST', '/v1/qan/job/sync-resources', { accountIds: ['acc-aws-shop'] }),
  );
  const ordered = await Promise.all(others);
  for (const { data } of ordered) await engine.call('POST', `/v1/qan/job/${data.jobId}/cancel`);
  const { recent } = (await engine.call('GET', '/v1/qan/job/recent')).data;
  expect(recent.map(({ id }: { id: string }) => id)).toContain('r-azure-office-expired');
  // Whoever syncs it together with others hears that it failed, too.
  await engine.call('POST', '/v1/qan/job/sync-bills', { accountIds: ['acc-azure-office', 'acc-linode-status'] });
  const latest = async () => {
    const { jobList } = (await engine.call('GET', '/v1/qan/job/latest-sync')).data;
    const found = jobList.find(({ accountId }: { accountId: string }) => accountId === 'acc-azure-office');
    return found.id === 'r-azure-office-expired' ? 'none' : found.state;
  };
  await expect.poll(latest, { timeout: 5000 }).toBe('failed');
  await engine.call('POST', account, { credential: { tenantId: 't', appId: 'a', password: 'new' } });
  expect(await health()).toBe('OK');
});

test('discounts and entered amounts show in every cut of a bill, and are gone when they are taken back', async () => {
  const account = '/v1/qan/prov/account/acc-aws-shop';
  const february = async (groupBy: string) => (await bills('acc-aws-shop', { groupBy }))[0]!.groups!;
  const before = await february('service');
  const [first, second] = before.map(({ groupKey }) => groupKey.key) as [string, string];
  const total = paid(before);

  const duration = { start: '2026-02-01', end: '2026-02-28' };
  const rule = { type: 'PercentageStdType', enabled: true, duration, detail: { discount: 0.9 } };
  const refused = await engine.call('PUT', `${account}/discount`, { ...rule, detail: { discount: 1.5 } });
  expect(refused.status).toBe(400);
  await engine.call('PUT', `${account}/discount`, rule);
  expect(paid(await february('total'))).toBe(Math.round(total * 90) / 100);
  const discounted = new Map((await february('service')).map(group => [group.groupKey.key, paid([group])]));
  for (const group of before) expect(discounted.get(group.groupKey.key)).toBeCloseTo(paid([group]) * 0.9, 1);

  const set = (groupKey: string, disabled: boolean) =>
    engine.call('POST', `${account}/bill/override`, {
      timestamp: '2026-02',
      groupBy: 'service',
      overrides: [{ groupKey, payment: 12.34, includes: { dimensions: [] }, disabled }],
    });
  await set(first, false);
  const services = await february('service');
  const overridden = services.find(({ groupKey }) => groupKey.key === first)!;
  expect(overridden.payment.curr).toMatchObject({ total: 12.34, overridden: true });
  expect(services.find(({ groupKey }) => groupKey.key === second)!.payment.curr.overridden).toBe(false);
  expect(paid(await february('region'))).toBeCloseTo(paid(services), 2);

  // The list tells what the group costs without the entered amount.
  const question = { month: '2026-02', groupBy: 'service', includes: { dimensions: [] } };
  const { groups } = (await engine.call('POST', `${account}/bill/override/list`, question)).data.override;
  const listed = groups.find(({ origin }: { origin: BillGroup }) => origin.groupKey.key === first);
  expect(listed.paymentOverride).toEqual({ exist: true, value: 12.34 });
  expect(listed.origin.payment.curr.total).toBeCloseTo(before[0]!.payment.curr.total * 0.9, 1);

  // What a list leaves out is taken back.
  await set(second, true);
  const { discountList } = (await engine.call('GET', `${account}/discount`)).data;
  await engine.call('POST', `${account}/discount/${discountList[0].id}/disable`);
  expect(await february('service')).toEqual(before);
  await engine.call('DELETE', `${account}/discount/${discountList[0].id}`);
});

test('an amount entered for a service that cost nothing this month is part of the month', async () => {
  const staging = 'acc-aws-staging';
  const month = async () => (await bills(staging, { start: '2026-03', groupBy: 'service' }))[0]!;
  const before = await month();
  const idle = before.groups!.find(({ payment }) => payment.curr.total === 0)!.groupKey.key;
  const enter = (disabled: boolean) =>
    engine.call('POST', `/v1/qan/prov/account/${staging}/bill/override`, {
      timestamp: '2026-03',
      groupBy: 'service',
      overrides: [{ groupKey: idle, payment: 12.34, includes: { dimensions: [] }, disabled }],
    });
  await enter(false);
  const after = await month();
  expect(paid(after.groups!.filter(({ groupKey }) => groupKey.key === idle))).toBe(12.34);
  expect(after.payment.curr.total).toBeCloseTo(before.payment.curr.total + 12.34, 2);
  await enter(true);
  expect(await month()).toEqual(before);
});

test('an amount entered for a service leaves its refunds alone', async () => {
  const refunds = async () => {
    const [bill] = await bills('acc-aws-staging', { start: '2026-03', groupBy: 'chargeType' });
    return paid(bill!.groups!.filter(({ groupKey }) => groupKey.key === 'Refund'));
  };
  const enter = (disabled: boolean) =>
    engine.call('POST', '/v1/qan/prov/account/acc-aws-staging/bill/override', {
      timestamp: '2026-03',
      groupBy: 'service',
      overrides: [{ groupKey: 'Amazon EC2', payment: 10_000, includes: { dimensions: [] }, disabled }],
    });
  await enter(false);
  expect(await refunds()).toBe(-95);
  await enter(true);
});

test('a credit note that is larger than its month is shared by what each service costs', async () => {
  const february = async (groupBy: string) => (await bills('acc-aws-staging', { groupBy }))[0]!.groups!;
  const before = await february('service');
  const enter = (disabled: boolean) =>
    engine.call('POST', '/v1/qan/prov/account/acc-aws-staging/bill/override', {
      timestamp: '2026-02',
      groupBy: 'total',
      overrides: [{ groupKey: 'total', payment: -250, includes: { dimensions: [] }, disabled }],
    });
  await enter(false);
  const after = await february('service');
  expect(paid(after)).toBeCloseTo(-250, 2);
  const largest = before[0]!.groupKey.key;
  expect(paid(after.filter(({ groupKey }) => groupKey.key === largest))).toBe(
    Math.min(...after.map(group => paid([group]))),
  );
  expect(after.filter(group => paid([group]) > 0)).toEqual([]);
  await enter(true);
});

test('months that are locked one right after the other are all locked', async () => {
  const account = '/v1/qan/prov/account/acc-aws-shop';
  const locked = async () => (await engine.call('GET', account)).data.account.billLockMonthly;
  const months = ['2026-01', '2026-02', '2026-03'];
  await Promise.all(months.map(month => engine.call('POST', `${account}/bill/lock?month=${month}`)));
  expect((await locked()).toSorted()).toEqual(months);
  await Promise.all(months.map(month => engine.call('POST', `${account}/bill/unlock?month=${month}`)));
  expect(await locked()).toEqual([]);
});

test('dashboards are kept as they were written', async () => {
  const path = '/v1/qan/dashboards';
  const dashboard = { id: 'new', name: 'Costs', desc: 'Kept', panels: '[{"id":1}]' };
  const { id } = (await engine.call('POST', path, { dashboard })).data.dashboardSum;
  await engine.call('PUT', `${path}/${id}`, { dashboard: { ...dashboard, name: 'All costs' } });
  expect((await engine.call('GET', `${path}/${id}`)).data.dashboard).toEqual({ ...dashboard, id, name: 'All costs' });
  const listed = async () => (await engine.call('GET', path)).data.dashboards.map((each: { id: string }) => each.id);
  expect(await listed()).toContain(id);
  await engine.call('DELETE', `${path}/${id}`);
  expect(await listed()).not.toContain(id);
  expect((await engine.call('GET', `${path}/${id}`)).status).toBe(404);
});

test('a workspace can begin empty', async () => {
  const empty = await startDemoEngine(postgres, {
    TESVO_DEMO_WORKSPACE: 'empty',
    RK_POSTGRES_0_DATABASE_0_PARAMS_0: 'dbname=empty',
  });
  await empty.signIn();
  expect((await empty.call('GET', '/v1/qan/prov/account')).data.accountList).toEqual([]);
  expect((await empty.call('GET', '/v1/qan/shared/targets')).data.teamTargetsList).toEqual([]);
  await empty.stop();
});

test.each([
  { filter: { key: 'model', values: ['gpt-5'] }, keeps: ['gpt-5'] },
  { filter: { key: 'app', values: ['search'] }, keeps: ['text-embedding-3-large'] },
])('AI usage is narrowed by $filter.key', async ({ filter, keeps }) => {
  const { data } = await engine.call('POST', '/v1/qan/prov/account/acc-openai-assist/bill/usage/v2', {
    granularity: 'monthly',
    groupBy: 'model',
    timePeriod: { start: '2026-02', end: '2026-02' },
    includes: { dimensions: [filter] },
    hasLimit: false,
  });
  expect(data.usageList[0].byGroup.map(({ groupKey }: BillGroup) => groupKey.key)).toEqual(keeps);
});

test('what is only about a deleted account goes with it, and its jobs still name it', async () => {
  const id = 'acc-aws-staging';
  const read = async (path: string) => (await engine.call('GET', `/v1/qan/${path}`)).data;
  expect(JSON.stringify(await read('budgets'))).toContain(id);
  await engine.call('DELETE', `/v1/qan/prov/account/${id}`);
  expect(JSON.stringify(await read('budgets'))).not.toContain(id);
  const { notificationList } = await read('notification/webhook/channel-platform/nf');
  const ofSeveral = notificationList.find((report: { type: string }) => report.type === 'resource');
  expect(ofSeveral.payload.accounts.map(({ accountId }: { accountId: string }) => accountId)).toEqual([
    'acc-aws-shop',
    'acc-ali-china',
  ]);
  const [deletion] = (await read('job/recent')).active;
  expect(deletion).toMatchObject({ type: 'delete_account', accountList: [{ id, name: 'Larkfield Shop staging' }] });
  expect((await engine.call('POST', `/v1/qan/job/${deletion.id}/cancel`)).status).toBe(409);
  // A sync of it that failed doesn't succeed now.
  const { jobList } = (await engine.call('POST', '/v1/qan/job', { filters: { accountId: id, jobType: 'SyncBills' } }))
    .data;
  expect((await engine.call('POST', `/v1/qan/job/${jobList.at(-1).id}/retry`)).status).toBe(404);
});

test('what is about a deleted cost centre, mount or organisation goes with it, and nothing else', async () => {
  const read = async (path: string) => (await engine.call('GET', `/v1/qan/${path}`)).data;
  const targets = async () =>
    (await read('budgets')).budgets.map(
      ({ targetId, attributes }: { targetId: string; attributes: { domainId?: string } }) =>
        targetId || attributes.domainId,
    );
  const reports = async () =>
    (await Promise.all(['finance', 'platform'].map(name => read(`notification/webhook/channel-${name}/nf`))))
      .flatMap(({ notificationList }) => notificationList)
      .map(({ name }: { name: string }) => name);
  const panels = async () => JSON.stringify(await read('dashboards/dash-review'));
  const alerts = 'domain/org-larkfield/bills/anomaly/subscription';
  const alert = { title: '', billType: 'payment', webhookId: 'channel-costs', rulesetId: 'rules-org-larkfield' };
  for (const unitId of ['mount-mount-platform', 'unit-commerce', '']) {
    expect((await engine.call('POST', `/v1/qan/${alerts}/create`, { ...alert, unitId })).code).toBe(0);
  }
  const database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: postgres.user, database: 'qan_demo' });
  await database.connect();
  const alerted = async () => {
    const { rows } = await database.query<{ scope: string }>(`
      select data ->> 'scope' as scope from qan.records
      where kind = 'alertSubscription' and id not like 'alert-%' order by number`);
    return rows.map(({ scope }) => scope.split('/')[1]);
  };
  expect(await alerted()).toEqual(['mount-mount-platform', 'unit-commerce', 'org-larkfield']);
  await engine.call('POST', '/v1/qan/domain/org-larkfield/unmount', { id: 'mount-platform' });
  expect(await alerted()).toEqual(['unit-commerce', 'org-larkfield']);
  expect(await targets()).toEqual(expect.arrayContaining(['unit-commerce', 'unit-data', 'org-larkfield']));

  // The report is about a cost centre two levels below.
  await engine.call('DELETE', '/v1/qan/domain/org-larkfield/unit/unit-commerce');
  expect(await targets()).not.toContain('unit-commerce');
  expect(await targets()).toEqual(expect.arrayContaining(['unit-data', 'org-larkfield']));
  expect(await reports()).not.toContain('Checkout to its team');
  expect(await reports()).toContain('Cost centres for the board');
  expect(await panels()).toContain('org-larkfield');
  expect(await alerted()).toEqual(['org-larkfield']);

  await engine.call('DELETE', '/v1/qan/domain/org-larkfield');
  expect((await targets()).filter((id: string) => /^(unit|org)-/.test(id))).toEqual([]);
  expect(await reports()).not.toContain('Cost centres for the board');
  expect(await reports()).toContain('ERP migration');
  expect(await panels()).not.toContain('org-larkfield');
  expect(await panels()).toContain('acc-aws-shop');
  expect(await alerted()).toEqual([]);
  const { rows } = await database.query(`
    select id from qan.records rule where kind = 'budgetRule' and not exists (
      select from qan.records where kind = 'budget' and id = rule.data ->> 'budgetId')`);
  expect(rows).toEqual([]);
  await database.end();
});

// The last one: from here on the database reaches further.
test('what a cluster was made of on a day stays so, and a deleted one costs nothing more', async () => {
  const later = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-04-05' });
  await later.signIn();
  const trendOf = async (source: TestEngine, clusterId: string, to: string) => {
    const body = { clusterId, granularity: 'daily', from: '2026-03-01', to, toCurrency: '' };
    return (await source.call('POST', '/v1/qan/prov/account/acc-ali-china/k8s/trend', body)).data.trend;
  };
  for (const cluster of ['c3f5a1d09e', 'c61c8d2f70']) {
    expect(await trendOf(later, cluster, today)).toEqual(await trendOf(engine, cluster, today));
  }
  expect((await trendOf(later, 'c61c8d2f70', '2026-04-05')).at(-1).timestamp).toBe('2026-03-08');
  await later.stop();
});

test('a bill that hasn’t come yet is no bill of 0 in spreadsheets', async () => {
  const { account } = (await engine.call('PUT', '/v1/qan/prov/account', { name: 'Racks', type: 'Custom' })).data;
  const path = `/v1/qan/prov/account/${account.id}`;
  await engine.call('POST', `${path}/raw`, { billList: [{ month: '2026-01', amount: 700 }] });
  const paidIn = async (...file: [method: string, path: string, body?: object]) => {
    const { Sheets, SheetNames } = read((await engine.call(...file)).bytes);
    const rows = utils.sheet_to_json<(string | number)[]>(Sheets[SheetNames[0]!]!, { header: 1 });
    return rows.filter(([name]) => ['Racks', 'Invoices', 'Total'].includes(String(name))).map(row => row.at(-1));
  };
  for (const [month, paid] of [
    ['2026-01', 700],
    ['2026-02', '—'],
  ]) {
    const all = await paidIn('POST', '/v1/qan/prov/bill/excel', { month });
    expect(all).toEqual([paid, expect.any(Number)]);
    expect((await paidIn('GET', `${path}/bill/excel?month=${month}&currency=USD`)).at(-1)).toBe(paid);
    expect(await paidIn('GET', `${path}/usage/excel?month=${month}`)).toEqual(paid === '—' ? [] : [paid]);
  }
});

test('accounts stay synced when old jobs are deleted, and one that fails to is still told of', async () => {
  type Listed = { id: string; state: string; accountList: { id: string }[] };
  const list = async () => (await engine.call('POST', '/v1/qan/job', {})).data.jobList as Listed[];
  type Sync = { accountId: string; state: string };
  const synced = async () =>
    ((await engine.call('GET', '/v1/qan/job/latest-sync')).data.jobList as Sync[])
      .filter(({ state }) => ['success', 'failed'].includes(state))
      .map(({ accountId, state }) => `${accountId} ${state}`)
      .sort();
  const credential = { tenantId: 't', appId: 'a', password: sampleSecret };
  await engine.call('POST', '/v1/qan/prov/account/acc-azure-office', { credential });
  await engine.call('POST', '/v1/qan/job/sync-bills', { accountIds: ['acc-azure-office'] });
  const client = new pg.Client({ ...postgres, host: '127.0.0.1', database: 'qan_demo' });
  await client.connect();
  await client.query(`update qan.records set created_at = created_at - interval '9 days' where kind = 'job'`);
  await client.end();
  const before = await synced();
  expect(before).toContain('acc-aws-shop success');
  expect(before).toContain('acc-azure-office failed');
  const last = (await list()).find(({ state }) => state === 'success');
  expect((await engine.call('DELETE', `/v1/qan/job/${last!.id}`)).code).toBe(0);
  expect((await engine.call('GET', `/v1/qan/job/${last!.id}`)).status).toBe(404);
  // Twice: what is out of sight by now counts as well.
  for (const _time of [1, 2]) {
    await engine.call('GET', '/v1/qan/job/clean-overdue?overdueInDays=3');
    const left = await list();
    expect(left.map(({ state, accountList }) => [state, accountList.map(({ id }) => id)])).toEqual([
      ['failed', ['acc-azure-office']],
    ]);
    expect((await engine.call('GET', '/v1/qan/job/recent')).data.recent).toMatchObject([{ id: left[0]!.id }]);
    expect(await synced()).toEqual(before);
  }
});

test('a sync of months from which the provider has no bills says so', async () => {
  const timePeriod = { start: '2024-01', end: '2024-12' };
  const sync = { accountIds: ['acc-aws-shop'], timePeriod };
  const { jobId } = (await engine.call('POST', '/v1/qan/job/sync-bills', sync)).data;
  const client = new pg.Client({ ...postgres, host: '127.0.0.1', database: 'qan_demo' });
  await client.connect();
  await client.query(`update qan.records set created_at = created_at - interval '1 minute' where id = $1`, [jobId]);
  await client.end();
  const { job } = (await engine.call('GET', `/v1/qan/job/${jobId}`)).data;
  expect(job.stepList.at(-1).output).toContainEqual(expect.stringMatching(/: no bills before 2025-/));
});
