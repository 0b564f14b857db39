/*
 * Starts one database with two engines on it and checks their answers call by call: bills,
 * spreadsheets, usage, clusters, jobs, exports, discounts, dashboards and deletions. Most checks
 * cut the same costs in two ways and expect the sums to agree, so few amounts are written down.
 * The `bills` helper fetches bills and `paid` adds them up. The tests share the database and run
 * in order: several put back what they changed, and the last ones delete an account and an
 * organisation that earlier ones read.
 */
import { read, utils } from '@e965/xlsx';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ABill, BillGroup, BillIncludes, BillMoney, PBill } from '#common/billRecords.ts';
import { startDemoEngine, type TestEngine } from './testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from './testing/startPostgres.ts';

/**
 * The dates in the tests hang on this day: February 2026 is over, March is running with the 18th
 * as its latest posted day, and April is still to come. Moving it means working out the expected
 * days again.
 */
const today = '2026-03-18';

/**
 * Set in `beforeAll`, so these can be used inside tests and hooks but not while the file is being
 * loaded.
 */
let postgres: TestPostgres;
let engine: TestEngine;
let colleague: TestEngine;

// The database has to be up before an engine can start on it. Both engines then start at the same
// moment, which gives the later test of shared jobs its meaning.
beforeAll(async () => {
  postgres = await startPostgres();
  // Summer time begins at midnight there.
  const environment = { TESVO_DEMO_TODAY: today, RK_POSTGRES_0_DATABASE_0_PARAMS_0: 'TimeZone=America/Santiago' };
  const start = () => startDemoEngine(postgres, environment);
  [engine, colleague] = await Promise.all([start(), start()]);
  // Each engine gets a session of its own, under different users, so that what one writes can be
  // read through the other.
  await engine.signIn();
  await colleague.signIn('colleague@example.com');
});

afterAll(async () => {
  // The engines stop before the database they use. The `?.` lets this run when the setup failed
  // before a variable was set, so the first error isn't hidden by a second one.
  await engine?.stop();
  await colleague?.stop();
  await postgres?.stop();
});

/**
 * What a test may change in a request for bills. `start` and `end` become the time period; the
 * other fields go into the body as they are.
 */
type Query = {
  start?: string;
  end?: string;
  groupBy?: string;
  toCurrency?: string;
  includes?: BillIncludes;
  skipRows?: boolean;
};

/**
 * Without dates this asks for February 2026, and with `start` alone for that one period. The
 * length of `start` picks the granularity: "2026-02-01" has 10 characters and gives daily bills,
 * "2026-02" has 7 and gives monthly ones. `rest` is spread last so that a given `groupBy`,
 * `includes` or `toCurrency` replaces the default.
 */
async function bills(accountId: string, { start = '2026-02', end = start, ...rest }: Query): Promise<ABill[]> {
  const answer = await engine.call('POST', `/v1/qan/prov/account/${accountId}/bills`, {
    granularity: start.length === 10 ? 'daily' : 'monthly',
    groupBy: 'total',
    timePeriod: { start, end },
    includes: { dimensions: [] },
    toCurrency: '',
    ...rest,
  });
  // A refusal becomes a rejected promise that carries the HTTP status, so a test can expect 400
  // from `bills` itself.
  if (answer.code !== 0) throw Object.assign(new Error(answer.error!.message), { status: answer.status });
  return answer.data.dataPlane.bills;
}

/**
 * The part of a cluster's bill row that the test below reads: what was paid, whether it was idle,
 * and the two ids by which it can be matched to a resource.
 */
type K8sRow = Pick<ABill, 'payment'> & { isIdle: boolean; resourceId: string; nodeInstanceId: string };

/**
 * Bills, groups and rows all carry a `payment`, so one sum serves every level. An empty list gives
 * 0. The amounts are floating point numbers, which is why sums are mostly compared with
 * `toBeCloseTo`.
 */
const paid = (list: { payment: ABill['payment'] }[]) => list.reduce((sum, { payment }) => sum + payment.curr.total, 0);

// One account is asked without a target currency and two are converted, so that the sums must also
// hold after conversion.
test.each([
  { accountId: 'acc-aws-shop', toCurrency: '' },
  { accountId: 'acc-ali-china', toCurrency: 'EUR' },
  { accountId: 'acc-azure-office', toCurrency: 'JPY' },
])(
  'the bill of $accountId is the same to the cent however it is cut ($toCurrency)',
  async ({ accountId, toCurrency }) => {
    const [month] = await bills(accountId, { toCurrency });
    const total = month!.payment.curr.total;
    // Without a real amount here the comparisons below would also pass on bills of nothing.
    expect(total).toBeGreaterThan(1000);
    // 28 daily bills against the monthly one. Two digits in `toBeCloseTo` allow a difference of
    // less than 0.005, so the sums have to agree to the cent.
    expect(paid(await bills(accountId, { start: '2026-02-01', end: '2026-02-28', toCurrency }))).toBeCloseTo(total, 2);
    // Two plain dimensions, a tag and two virtual tags, one of them with a key outside ASCII that
    // has to survive the whole way to the query.
    for (const groupBy of ['service', 'region', 'tag::team', 'vtag::Product', 'vtag::环境']) {
      const [bill] = await bills(accountId, { groupBy, toCurrency });
      expect(paid(bill!.groups!)).toBeCloseTo(total, 2);
      // The rows inside the groups must add up too; right group totals alone wouldn't show a row
      // that is missing or counted twice.
      expect(paid(bill!.groups!.flatMap(group => group.rows!))).toBeCloseTo(total, 2);
    }
  },
);

// `last` is the February day up to which March is compared. With today on the 18th that is the
// 18th, or the 16th where bills come two days late (18 - 2). Empty stands for the whole month.
test.each([
  { accountId: 'acc-aws-shop', last: '2026-02-18' },
  // Its bills come two days late.
  { accountId: 'acc-huawei-data', last: '2026-02-16' },
  // Billed by the month, and this one is there.
  { accountId: 'acc-linode-status', last: '' },
])(
  'a month that still runs is compared with the same days of the one before ($accountId)',
  async ({ accountId, last }) => {
    // An empty `last` passes `{}`, and `bills` then falls back to the whole of February. Otherwise
    // the daily bills up to `last` are added up.
    const same = paid(await bills(accountId, last ? { start: '2026-02-01', end: last } : {}));
    const [march] = await bills(accountId, { start: '2026-03', groupBy: 'service' });
    // Like `paid`, but for the period before: it adds up `prev` where `paid` takes `curr`.
    const before = (list: BillMoney[]) => list.reduce((sum, { payment }) => sum + payment.prev.total, 0);
    expect(march!.payment.prev.total).toBeGreaterThan(0);
    // The bill, its groups and their rows must each give the same earlier amount, so the shortened
    // comparison has to be applied at all three levels.
    for (const list of [[march!], march!.groups!, march!.groups!.flatMap(group => group.rows!)]) {
      expect(before(list)).toBeCloseTo(same, 2);
    }
    // April hasn't begun on the 18th of March, so nothing is compared yet, though March already
    // has costs.
    expect(before(await bills(accountId, { start: '2026-04' }))).toBe(0);
  },
);

test('tells what is posted from what is still to come', async () => {
  const days = await bills('acc-aws-shop', { start: '2026-03-17', end: '2026-03-20' });
  // The 17th and 18th are posted, the 19th and 20th are not: today counts as a day with data.
  expect(days.map(({ noData }) => noData)).toEqual([false, false, true, true]);
  // A daily bill's `prev` is the day before it, so the 18th must repeat the 17th's amounts in
  // full.
  expect(days[1]!.payment.prev).toEqual(days[0]!.payment.curr);
  expect(days[1]!.payment.curr.total).toBeGreaterThan(100);
  // A day to come has nothing in `curr` and its expected cost in `est`. Mixing the two would count
  // a forecast as money spent.
  expect(days[3]!.payment.curr.total).toBe(0);
  expect(days[3]!.payment.est!.total).toBeGreaterThan(100);

  const march = (await bills('acc-aws-shop', { start: '2026-03' }))[0]!.payment;
  const toCome = await bills('acc-aws-shop', { start: '2026-03-19', end: '2026-03-31' });
  // The month's estimate is what is posted up to the 18th plus the estimates of the 13 days from
  // the 19th to the 31st. One digit allows a difference of just under 0.05, which is looser than
  // for the sums above.
  expect(march.est!.total).toBeCloseTo(
    march.curr.total + toCome.reduce((sum, { payment }) => sum + payment.est!.total, 0),
    1,
  );

  // What is charged by the month comes once, also after a short February.
  const subscriptions = async (start: string) => (await bills('acc-tencent-mini', { start }))[0]!.payment;
  // The 18th of March is posted, so its charge is in `curr`; the 18th of April lies ahead, so the
  // same charge is looked for in `est`. Those dates are 31 days apart, and the ones before them
  // 28, so counting a fixed number of days would miss one of them.
  const charged = (await subscriptions('2026-03-18')).curr.subscription;
  expect(charged).toBeGreaterThan(100);
  expect((await subscriptions('2026-04-18')).est!.subscription).toBe(charged);

  // This provider bills the month alone, and a payment of nothing isn't told.
  const [day] = await bills('acc-linode-status', { start: '2026-02-03' });
  // A single day of an account billed by the month is still a bill, but with `noData` set,
  // `groups` null and no estimate at all, rather than an estimate of 0.
  expect([day!.noData, day!.groups, day!.payment.est]).toEqual([true, null, undefined]);
  // Before the first charges there are no bills.
  expect(await bills('acc-aws-shop', { start: '2001-01' })).toEqual([]);
  // The same account does have costs when the month is asked for, so the empty day above isn't an
  // empty account.
  expect((await bills('acc-linode-status', {}))[0]!.payment.curr.total).toBeGreaterThan(10);
});

test('what accounts cost in their own currency is the same from the month itself and from the one after it', async () => {
  // The bill is asked in euros, but the entry read here is the one `byCurrency` keeps for the
  // accounts that are charged in yuan.
  const inYuan = async (month: string) => {
    const { data } = await engine.call('POST', '/v1/qan/prov/bill', { month, toCurrency: 'EUR' });
    return data.dataPlane.bill.byCurrency.find(({ currency }: { currency: string }) => currency === 'CNY').payment;
  };
  // January is reached in two ways, as the month before February and as a month of its own. Both
  // must give the same amount in yuan.
  expect((await inYuan('2026-02')).prev.total).toBeCloseTo((await inYuan('2026-01')).curr.total, 1);
});

test('a bill of all accounts holds each month’s own costs, also where the period begins before the first', async () => {
  const costs = async (start: string, end: string) => {
    const query = { granularity: 'monthly', timePeriod: { start, end }, groupBy: 'total', toCurrency: 'EUR' };
    const { data } = await engine.call('POST', '/v1/qan/prov/bills', query);
    return (data.dataPlane.bills as PBill[]).map(({ payment }) => payment.curr.total);
  };
  // The same two months are asked again with an earlier start. The month without charges must come
  // back as a 0 in its own place; if it were left out, February's costs would move to January.
  const [february, march] = await costs('2025-02', '2025-03');
  expect(await costs('2025-01', '2025-03')).toEqual([0, february, march]);
});

test('spreadsheets are grouped as asked', async () => {
  const { bytes } = await engine.call(
    'GET',
    '/v1/qan/prov/account/acc-aws-shop/bill/excel?month=2026-02&groupBy=total&currency=EUR',
  );
  const { Sheets, SheetNames } = read(bytes);
  // With `header: 1` the library returns each row as an array of cells instead of an object, so
  // the first row can be split off as the heading.
  const [head, ...groups] = utils.sheet_to_json<string[]>(Sheets[SheetNames[0]!]!, { header: 1 });
  expect(head).toContain('Payment (EUR)');
  // Grouping by total leaves one group, called "total", followed by the closing "Total" line of
  // the sheet.
  expect(groups.map(([name]) => name)).toEqual(['total', 'Total']);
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
  // The account, a region and a service have to appear under their display names. Other labels and
  // their order are left open.
  expect(labels).toEqual(expect.arrayContaining(['Larkfield Office IT', 'West Europe', 'SQL Database']));
});

test('filters narrow totals, groups, resources and usage alike', async () => {
  // Three conditions at once: one of two services, one region and one tag value. The same object
  // goes into each request below, so the answers can be compared with each other.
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

  // The list must fit on one page, because its length and sum are compared with the whole bill.
  // With more than 500 matching resources these checks would fail.
  const scope = { paginator: { page: 1, pageSize: 500 } };
  const resources = { timestamp: '2026-02', granularity: 'monthly', toCurrency: '', includes, scope };
  const { summaries } = (await engine.call('POST', `${path}/list-resource-bill-summary`, resources)).data;
  expect(paid(summaries)).toBeCloseTo(total, 2);
  // The services' resource counts must add up to the number of listed resources, so a resource
  // that is left out or counted twice shows up here.
  expect(summaries.length).toBe(bill!.groups!.reduce((sum, group) => sum + group.resourceCount!, 0));

  // A resource counts wherever it was charged, also where its groups divide the resources themselves.
  for (const groupBy of ['sku', 'chargeType']) {
    const [lines] = await bills('acc-gcp-data', { groupBy });
    // Collects the groups that cost something but count no resource. Comparing with an empty list,
    // not a length, prints the groups at fault when it fails.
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
  // Usage rows carry their amounts in a `bill` of their own. Under the same filters they have to
  // add up to the filtered bill.
  expect(paid(rows.map(({ bill: amounts }) => amounts))).toBeCloseTo(total, 2);

  const { chargeItemCode } = rows[0]!;
  const ofItem = { ...resources, chargeItemCode };
  const { summaries: charged } = (await engine.call('POST', `${path}/list-resource-bill-summary`, ofItem)).data;
  // Several usage rows can share one charge item, so they are all gathered before their sum is
  // compared with the resources charged for that item.
  const alike = rows.filter(row => row.chargeItemCode === chargeItemCode);
  expect(paid(charged)).toBeCloseTo(paid(alike.map(({ bill: amounts }) => amounts)), 2);
});

test('names from outside never reach the database as SQL', async () => {
  // The quote would end a string in SQL, and what follows would run as a statement, if the text
  // were pasted into a query. It is tried below as a group, tag, filter value, sort column and
  // search text.
  const attack = "'; drop table charges; --";
  const before = await bills('acc-aws-shop', {});
  await expect(bills('acc-aws-shop', { groupBy: attack })).rejects.toMatchObject({ status: 400 });
  // Every plain object inherits a property called `constructor`, so looking the name up in an
  // object would find something. It has to be refused like any unknown name.
  await expect(bills('acc-aws-shop', { groupBy: 'constructor' })).rejects.toMatchObject({ status: 400 });
  // Tag keys are free text, so an unknown one isn't refused: all costs land in the one group
  // "N/A".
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
  // A search text is a value, not a name, so it is accepted and simply finds nothing, while the
  // sort column above is refused with 400.
  expect((await page({ globalFilter: { query: attack } })).data.total).toBe(0);
  // `%00` decodes to a null character, which PostgreSQL can't store in text. The answer must be a
  // 400, not a failure from the database.
  expect((await engine.call('GET', '/v1/qan/prov/account/%00')).status).toBe(400);
  expect((await engine.call('GET', '/v1/qan/anomaly/summary?month=soon')).status).toBe(400);
  // The same bill as at the start shows that the charges are still there and unchanged.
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

  // A row without a resource id is filed under its node's id. Several rows can share an id, such
  // as the used and idle parts of one node, and are compared as one sum.
  const parts = Map.groupBy(rows, row => row.resourceId || row.nodeInstanceId);
  const { rbills } = await k8s('rbills', { month, resourceIds: [...parts.keys()] });
  // One bill for each id asked for, so an id that is unknown or answered twice would show.
  expect(rbills).toHaveLength(parts.size);
  for (const bill of rbills) expect(paid(parts.get(bill.resourceId)!)).toBeCloseTo(bill.payment.curr.total, 2);

  // Charts ask for every month up to its 31st day.
  const days = { clusterId, granularity: 'daily', from: `${month}-01`, to: `${month}-31` };
  // Without a grouping the plain trend is called, with one the grouped trend. All three must cover
  // the same days and add up to the same cost.
  for (const grouping of [{}, { groupBy: 'product' }, { groupBy: 'label', labelKey: 'team' }]) {
    const { trend } = await k8s('groupBy' in grouping ? 'trend-grouped' : 'trend', { ...days, ...grouping });
    // Grouped trends have several points for a day, so distinct days are counted. The request runs
    // to the 31st, yet February must give 28 days and no invented ones.
    expect(new Set(trend.map((point: { timestamp: string }) => point.timestamp)).size).toBe(28);
    expect(trend.reduce((sum: number, point: { total: number }) => sum + point.total, 0)).toBeCloseTo(paid(rows), 2);
  }
});

test('two engines on one database share the work and see each other at it', async () => {
  type Job = { createdAt: string; accountList: { id: string }[] };
  const jobs = (await engine.call('GET', '/v1/qan/job/recent')).data as { active: Job[]; recent: Job[] };
  // Keeps the jobs made within the last hour by the real clock, 3,600,000 milliseconds, which
  // leaves out older entries in the history.
  const synced = [...jobs.active, ...jobs.recent]
    .filter(({ createdAt }) => Date.parse(createdAt) > Date.now() - 3_600_000)
    .flatMap(({ accountList }) => accountList.map(({ id }) => id));
  expect(synced).toContain('acc-aws-shop');
  // Dropping duplicates must change nothing: though both engines started together, no account was
  // synced twice.
  expect(synced).toEqual([...new Set(synced)]);

  const credential = { accessKey: 'a', secretKey: 'very secret' };
  const body = { name: 'Tents', type: 'UCloud', location: 'china', defaultGroupBy: 'service', credential, ext: {} };
  const refused = await engine.call('PUT', '/v1/qan/prov/account', {
    ...body,
    credential: { ...credential, secretKey: 'wrong' },
  });
  // The provider's own error code has to reach the client in the details of the refusal.
  expect(refused.error!.details).toMatchObject({ provider: 'UCloud', providerCode: 'InvalidClientTokenId' });

  const { id } = (await engine.call('PUT', '/v1/qan/prov/account', body)).data.account;
  expect((await bills(id, {}))[0]!.payment.curr.total).toBeGreaterThan(100);
  // Sent through one engine and read through the other. The change names just two fields;
  // `scheduled` isn't sent, yet must be there in the answer.
  await engine.call('POST', `/v1/qan/prov/account/${id}`, { name: 'Tents and tarps', cronSpec: { enabled: false } });
  const { account } = (await colleague.call('GET', `/v1/qan/prov/account/${id}`)).data;
  expect(account).toMatchObject({ name: 'Tents and tarps', cronSpec: { enabled: false, scheduled: true } });
  expect(JSON.stringify(account)).not.toContain('very secret');

  const { active } = (await colleague.call('GET', '/v1/qan/job/recent')).data;
  // The job has to be still running here, since it is looked up among the active ones and then
  // canceled.
  const job = active.find((running: { accountList: { id: string }[] }) =>
    running.accountList.some(entry => entry.id === id),
  );
  expect(job).toMatchObject({ type: 'SyncBills', progress: { total: 3 } });
  await colleague.call('POST', `/v1/qan/job/${job.id}/cancel`);
  // Canceled through one engine and read through the other, so the state must be shared and not
  // kept in either engine's memory.
  expect((await engine.call('GET', `/v1/qan/job/${job.id}`)).data.job.state).toBe('canceled');

  await colleague.call('DELETE', `/v1/qan/prov/account/${id}`);
  expect((await engine.call('GET', `/v1/qan/prov/account/${id}`)).status).toBe(404);
});

test('raw bills are fetched from a bucket by an address that is good for one file', async () => {
  const root = '/v1/qan/export/bill';
  const list = async (accountId: string) =>
    (await engine.call('GET', `${root}?accountId=${accountId}`)).data.billExportList as { id: string }[];
  const [archive] = await list('acc-aws-shop');
  // The id is split off so that `config` can be sent back as the body of a save. It holds the
  // masked secret, so the successful save below also shows that the mask is accepted.
  const { id, ...config } = archive!;
  expect(config).toMatchObject({ secretKey: '******' });
  const files = async (nextToken: string) =>
    (
      await engine.call('POST', `${root}/${id}/files`, {
        pageCount: 10,
        nextToken,
        prefix: '',
        accountId: 'acc-aws-shop',
      })
    ).data;
  const first = await files('qan-first');
  const last = await files(first.nextToken);
  // 14 files in pages of 10: the first page is full, the second has 4, and its empty token says
  // that there are no more.
  expect([first.billExportFileList.length, last.billExportFileList.length, last.nextToken]).toEqual([10, 4, '']);

  const file = first.billExportFileList[1];
  const { url } = (await engine.call('GET', `${root}/${id}/files/url?fileKey=${encodeURIComponent(file.key)}`)).data;
  const content = await (await fetch(url)).text();
  // The size is in bytes, so the text is measured in bytes too; its length in characters would
  // differ as soon as one lies outside ASCII.
  expect(Buffer.byteLength(content)).toBe(file.size);
  expect(content).toContain('\r\n2026-02,Amazon EC2,');
  // The address was made for one file. Changing the month in it must not open another month's
  // file.
  expect((await fetch(url.replace('2026-02', '2026-01'))).status).toBe(403);

  const save = (change: object) => engine.call('POST', `${root}/${id}`, { ...config, ...change });
  expect((await save({ accessKey: 'wrong' })).error!.message).toContain('refused');
  expect((await save({ bucket: 'No Bucket' })).error!.message).toContain('There is no bucket "No Bucket"');
  expect((await save({ accountIds: ['acc-ali-china'] })).data.billExport.accountIds).toEqual(['acc-ali-china']);
  // After the save the archive belongs to another account and is no longer listed under the first.
  expect(await list('acc-aws-shop')).toEqual([]);
});

test('an account’s expired secret is told until a new one is entered', async () => {
  const account = '/v1/qan/prov/account/acc-azure-office';
  const health = async () => (await engine.call('GET', `${account}/cred-health`)).data.health.code;
  const job = '/v1/qan/job/r-azure-office-expired';
  expect(await health()).toBe('InvalidClientSecret');
  await engine.call('POST', `${job}/retry`);
  // The retry runs in the background, so its state is polled for up to 5 seconds. It must fail,
  // because the secret is still the expired one.
  await expect.poll(async () => (await engine.call('GET', job)).data.job.state, { timeout: 5000 }).toBe('failed');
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
  // `discount` is the share that remains to be paid: 0.9 takes off 10%. That is why 1.5 is refused
  // next.
  const rule = { type: 'PercentageStdType', enabled: true, duration, detail: { discount: 0.9 } };
  const refused = await engine.call('PUT', `${account}/discount`, { ...rule, detail: { discount: 1.5 } });
  expect(refused.status).toBe(400);
  await engine.call('PUT', `${account}/discount`, rule);
  // `total * 90` is the discounted amount in cents, rounded and divided back: 200.07 gives
  // 18006.3, then 18006, then 180.06. With a single group the result can be compared exactly.
  expect(paid(await february('total'))).toBe(Math.round(total * 90) / 100);
  // Looked up by key, because the order of the services isn't what is tested.
  const discounted = new Map((await february('service')).map(group => [group.groupKey.key, paid([group])]));
  for (const group of before) expect(discounted.get(group.groupKey.key)).toBeCloseTo(paid([group]) * 0.9, 1);

  // The same request enters the amount and takes it back; `disabled` decides which.
  const set = (disabled: boolean) =>
    engine.call('POST', `${account}/bill/override`, {
      timestamp: '2026-02',
      groupBy: 'service',
      overrides: [{ groupKey: first, payment: 12.34, includes: { dimensions: [] }, disabled }],
    });
  await set(false);
  const services = await february('service');
  const overridden = services.find(({ groupKey }) => groupKey.key === first)!;
  expect(overridden.payment.curr).toMatchObject({ total: 12.34, overridden: true });
  expect(services.find(({ groupKey }) => groupKey.key === second)!.payment.curr.overridden).toBe(false);
  // The amount was entered for a service, but the regions must add up to the same new total, so it
  // has to be spread over the other cuts as well.
  expect(paid(await february('region'))).toBeCloseTo(paid(services), 2);

  // The list tells what the group costs without the entered amount.
  const question = { month: '2026-02', groupBy: 'service', includes: { dimensions: [] } };
  const { groups } = (await engine.call('POST', `${account}/bill/override/list`, question)).data.override;
  const listed = groups.find(({ origin }: { origin: BillGroup }) => origin.groupKey.key === first);
  expect(listed.paymentOverride).toEqual({ exist: true, value: 12.34 });
  // `origin` leaves out the entered 12.34 but keeps the discount, so it is 90% of the amount
  // before.
  expect(listed.origin.payment.curr.total).toBeCloseTo(before[0]!.payment.curr.total * 0.9, 1);

  await set(true);
  const { discountList } = (await engine.call('GET', `${account}/discount`)).data;
  await engine.call('POST', `${account}/discount/${discountList[0].id}/disable`);
  // With the entered amount withdrawn and the discount disabled, the groups must equal the first
  // answer in every field. The rule is deleted after this, so disabling alone has to be enough.
  expect(await february('service')).toEqual(before);
  await engine.call('DELETE', `${account}/discount/${discountList[0].id}`);
});

test('an amount entered for a service that cost nothing this month is part of the month', async () => {
  const staging = 'acc-aws-staging';
  const month = async () => (await bills(staging, { start: '2026-03', groupBy: 'service' }))[0]!;
  const before = await month();
  // Finds a service that is listed with a cost of 0 this month, so the entered amount has no
  // charges of its own to replace.
  const idle = before.groups!.find(({ payment }) => payment.curr.total === 0)!.groupKey.key;
  const enter = (disabled: boolean) =>
    engine.call('POST', `/v1/qan/prov/account/${staging}/bill/override`, {
      timestamp: '2026-03',
      groupBy: 'service',
      overrides: [{ groupKey: idle, payment: 12.34, includes: { dimensions: [] }, disabled }],
    });
  await enter(false);
  const after = await month();
  // The exact sum over every group with this key would be 24.68 if the amount appeared in two
  // groups.
  expect(paid(after.groups!.filter(({ groupKey }) => groupKey.key === idle))).toBe(12.34);
  expect(after.payment.curr.total).toBeCloseTo(before.payment.curr.total + 12.34, 2);
  await enter(true);
  expect(await month()).toEqual(before);
});

test('months that are locked one right after the other are all locked', async () => {
  const account = '/v1/qan/prov/account/acc-aws-shop';
  const locked = async () => (await engine.call('GET', account)).data.account.billLockMonthly;
  const months = ['2026-01', '2026-02', '2026-03'];
  // The requests run at the same time. If each read the list, added its month and wrote the list
  // back, one could wipe out another's month. The answer is sorted because the order of arrival
  // isn't fixed.
  await Promise.all(months.map(month => engine.call('POST', `${account}/bill/lock?month=${month}`)));
  expect((await locked()).toSorted()).toEqual(months);
  await Promise.all(months.map(month => engine.call('POST', `${account}/bill/unlock?month=${month}`)));
  expect(await locked()).toEqual([]);
});

test('dashboards are kept as they were written', async () => {
  const path = '/v1/qan/dashboards';
  const dashboard = { id: 'new', name: 'Costs', desc: 'Kept', panels: '[{"id":1}]' };
  // The id "new" asks for a new dashboard; the real id comes from the answer and is used from here
  // on. `panels` is text that holds JSON and must come back as that same text.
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
  // Runs on the same server but in a database named "empty", so the shared data stays out of it.
  const empty = await startDemoEngine(postgres, {
    TESVO_DEMO_WORKSPACE: 'empty',
    RK_POSTGRES_0_DATABASE_0_PARAMS_0: 'dbname=empty',
  });
  await empty.signIn();
  expect((await empty.call('GET', '/v1/qan/prov/account')).data.accountList).toEqual([]);
  expect((await empty.call('GET', '/v1/qan/shared/targets')).data.teamTargetsList).toEqual([]);
  await empty.stop();
});

// The groups are models in both cases. The first filter is on the model itself, the second on the
// app, so costs must also be narrowed by something they aren't grouped by.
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
  // Hides the spreadsheet `read` imported above; within this test it fetches a path and returns
  // its data.
  const read = async (path: string) => (await engine.call('GET', `/v1/qan/${path}`)).data;
  // The account must be found first, or its absence after the deletion would prove nothing.
  expect(JSON.stringify(await read('budgets'))).toContain(id);
  await engine.call('DELETE', `/v1/qan/prov/account/${id}`);
  expect(JSON.stringify(await read('budgets'))).not.toContain(id);
  const { notificationList } = await read('notification/webhook/channel-platform/nf');
  const ofSeveral = notificationList.find((report: { type: string }) => report.type === 'resource');
  // A report about several accounts stays and loses just the deleted one.
  expect(ofSeveral.payload.accounts.map(({ accountId }: { accountId: string }) => accountId)).toEqual([
    'acc-aws-shop',
    'acc-ali-china',
  ]);
  const [deletion] = (await read('job/recent')).active;
  // The account is gone, yet the job still tells its id and name. The 409 below shows that a
  // running deletion can't be canceled.
  expect(deletion).toMatchObject({ type: 'delete_account', accountList: [{ id, name: 'Larkfield Shop staging' }] });
  expect((await engine.call('POST', `/v1/qan/job/${deletion.id}/cancel`)).status).toBe(409);
});

test('what is about a deleted cost centre or organisation goes with it, and nothing else', async () => {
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
  // Compared as text, so an id is found wherever it stands in the dashboard.
  const panels = async () => JSON.stringify(await read('dashboards/dash-review'));
  expect(await targets()).toEqual(expect.arrayContaining(['unit-commerce', 'unit-data', 'org-larkfield']));

  // The report is about a cost centre two levels below.
  await engine.call('DELETE', '/v1/qan/domain/org-larkfield/unit/unit-commerce');
  expect(await targets()).not.toContain('unit-commerce');
  // Neighbouring cost centres and the organisation above must survive; the deletion reaches
  // downwards only.
  expect(await targets()).toEqual(expect.arrayContaining(['unit-data', 'org-larkfield']));
  expect(await reports()).not.toContain('Checkout to its team');
  expect(await reports()).toContain('Cost centres for the board');
  expect(await panels()).toContain('org-larkfield');

  await engine.call('DELETE', '/v1/qan/domain/org-larkfield');
  // With the organisation gone, no budget may point at it or at any cost centre, including those
  // not deleted by name.
  expect((await targets()).filter((id: string) => /^(unit|org)-/.test(id))).toEqual([]);
  expect(await reports()).not.toContain('Cost centres for the board');
  expect(await reports()).toContain('ERP migration');
  expect(await panels()).not.toContain('org-larkfield');
  // The dashboard itself and its references to accounts remain; just the organisation is taken out
  // of it.
  expect(await panels()).toContain('acc-aws-shop');
});
