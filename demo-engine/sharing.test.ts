/*
 * Checks who may see and change what when people share accounts and organisations, against a
 * running engine with PostgreSQL and sample data. Three callers go through the API: `nora` owns
 * what is shared with the `reader`, `ines` shares with `nora`, and `reader` gets grants through
 * `share`. A grant's id then travels in a header with the calls that use it. The tests use one
 * engine and run in order, and a grant made in one may still stand in the next, so moving them can
 * change results. The tables `writes` and `own` together must cover the write routes.
 */
import { read, utils } from '@e965/xlsx';
import pg from 'pg';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { isWriteRoute } from '#common/isWriteRoute.ts';
import { routes } from './routes.ts';
import { createRouter } from './router.ts';
import { sampleCluster } from './testing/sampleCluster.ts';
import { type Answer, startDemoEngine, type TestEngine } from './testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from './testing/startPostgres.ts';

let postgres: TestPostgres;
let engine: TestEngine;
/**
 * Goes past the API straight to the tables, so a test can compare rows no answer shows and plant a
 * record.
 */
let database: pg.Client;

type Call = (method: string, path: string, body?: unknown, grant?: string) => Promise<Answer>;
let nora: Call;
let ines: Call;
let reader: Call;

/**
 * Signs up, and logs in instead when the sign-up is refused, as for people who exist already. Both
 * answers carry an `accessToken`, which the returned function sends with each call.
 */
async function signedIn(email: string): Promise<Call> {
  const credentials = { email, password: 'a long password' };
  const signedUp = await engine.call('PUT', '/v1/qan/signup', credentials);
  const { accessToken } = (signedUp.code === 0 ? signedUp : await engine.call('PUT', '/v1/qan/login', credentials))
    .data;
  // An empty `grant` spreads nothing, so no header goes out: passing '' means the caller acts
  // without a share.
  return (method, path, body, grant) =>
    engine.call(method, `/v1/qan${path}`, body, {
      authorization: `Bearer ${accessToken}`,
      ...(grant && { 'x-rbac-access-id': grant }),
    });
}

beforeAll(async () => {
  // The fixed day makes February 2026 a complete month, whenever the tests run. The password
  // equals the one `signedIn` sends, without which the sample's colleagues couldn't log in.
  const environment = { TESVO_DEMO_TODAY: '2026-03-18', TESVO_DEMO_TEAM: 'a long password' };
  postgres = await startPostgres(await sampleCluster(environment));
  engine = await startDemoEngine(postgres, environment);
  nora = await signedIn('nora.halvorsen@larkfield.example');
  ines = await signedIn('ines.okafor@larkfield.example');
  reader = await signedIn('reader@larkfield.example');
  database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: postgres.user, database: 'qan_demo' });
  await database.connect();
});

afterAll(async () => {
  // After a start that failed halfway some of these are undefined, hence the question marks. The
  // database stops last, so nothing loses it while still connected.
  await database?.end();
  await engine?.stop();
  await postgres?.stop();
});

const month = '2026-02';
const shop = '/prov/account/acc-aws-shop';
const group = '/domain/org-larkfield';

/** Shares with a person; resolves to the grant's id, by which they read. */
async function share(targetId: string, attributes: object = {}, userEmail = 'reader@larkfield.example') {
  const { rbacUserId } = (await nora('POST', '/rbac/users', { userEmail })).data.rbacUser;
  // The id's prefix decides: `acc-aws-shop` is an account, `org-larkfield` goes as a unit.
  const targetType = targetId.startsWith('acc-') ? 'account' : 'unit';
  const granted = await nora('POST', `/rbac/users/${rbacUserId}/access`, { targetType, targetId, attributes });
  expect(granted.error).toBeUndefined();
  const { userAccesses } = (await nora('GET', `/rbac/users/${rbacUserId}`)).data.rbacUser;
  // The id is taken from the person's list, where the newest access must stand last: the same
  // person may hold several, even for one account.
  return { id: userAccesses.at(-1).id as string, path: `/rbac/users/${rbacUserId}/access`, rbacUserId };
}

/**
 * Start and end are the same month, so the answer has one bill and `bills[0]` is all of it.
 */
const monthOf = (start: string, groupBy = 'service') => ({
  granularity: 'monthly',
  groupBy,
  timePeriod: { start, end: start },
  includes: { dimensions: [] },
  toCurrency: '',
});

/**
 * Gives the names of the services, or the bare status when the call is refused, so one expectation
 * can name either outcome: `['Object Storage Service']` or 403.
 */
async function servicesOf(call: Call, accountId: string, grant: string): Promise<string[] | number> {
  const { status, data } = await call('POST', `/prov/account/${accountId}/bills`, monthOf(month), grant);
  if (status !== 200) return status;
  return data.dataPlane.bills[0].groups.map(({ groupKey }: { groupKey: { key: string } }) => groupKey.key).sort();
}

test('everyone has accounts of their own; who is new has none, and nothing is shared with them', async () => {
  const names = async (call: Call) =>
    (await call('GET', '/prov/account')).data.accountList.map(({ name }: { name: string }) => name);
  const tomas = await signedIn('tomas.rehn@larkfield.example');
  expect(await names(nora)).toHaveLength(15);
  expect(await names(ines)).toEqual(['Materials research', 'Warehouse robotics']);
  expect(await names(tomas)).toEqual(['Field tests']);
  const received = (await tomas('GET', '/shared/targets')).data;
  const accountIds = [received.userTargets, ...received.teamTargetsList]
    .flatMap(({ sharedAccounts }) => sharedAccounts)
    .map(({ accountId }) => accountId);
  // One account came directly and through a team.
  expect(accountIds).toEqual(['acc-aws-shop', 'acc-ali-china', 'acc-aws-shop', 'acc-azure-office']);

  const fresh = await signedIn('fresh@larkfield.example');
  for (const [path, list] of [
    ['/prov/account', 'accountList'],
    ['/domain', 'domainList'],
    ['/budgets', 'budgets'],
    ['/dashboards', 'dashboards'],
    ['/notification/webhook', 'webhookList'],
    ['/vt', 'list'],
    ['/rbac/users', 'rbacUsers'],
    ['/shared/targets', 'teamTargetsList'],
    ['/job/recent', 'recent'],
  ] as const) {
    // Each list must be there and empty; a missing field would be undefined and fail as well. The
    // path stands in the comparison so that a failure names it.
    expect([path, (await fresh('GET', path)).data[list]]).toEqual([path, []]);
  }
});

test('a share opens what it covers and nothing else', async () => {
  // Without a grant the account seems not to exist, 404; with a grant for a different account the
  // call is refused, 403.
  expect(await servicesOf(nora, 'acc-azure-robotics', '')).toBe(404);
  expect(await servicesOf(nora, 'acc-aws-research', 'rta-robotics')).toBe(403);
  // The colleague shares two of the three services.
  expect(await servicesOf(nora, 'acc-azure-robotics', 'rta-robotics')).toEqual(['SQL Database', 'Virtual Machines']);

  // Nobody shares what isn't theirs.
  const lent = { targetType: 'account', targetId: 'acc-azure-robotics', attributes: {} };
  expect((await nora('POST', '/rbac/teams/team-finance/access', lent)).status).toBe(404);

  const sheet = await nora('POST', '/prov/bill/excel', { month, userShareOnly: true });
  const { Sheets, SheetNames } = read(sheet.bytes);
  // `header: 1` yields each row as an array of cells with the heading row included, so the first
  // column holds 'Account', the names and 'Total'.
  const rows = utils.sheet_to_json<string[]>(Sheets[SheetNames[0]!]!, { header: 1 });
  // The set folds repeated names. With `userShareOnly` neither Nora's own accounts nor those lent
  // through a team appear.
  expect([...new Set(rows.map(([name]) => name))]).toEqual(['Account', 'Materials research', 'Total']);

  // The bill of what a team shares holds no more than the share does.
  const teamShareOnly = { enabled: true, teamId: 'team-cost-review' };
  const { bill } = (await nora('POST', '/prov/bill', { month, toCurrency: 'EUR', teamShareOnly })).data.dataPlane;
  const query = { ...monthOf(month), toCurrency: 'EUR' };
  const own = await nora('POST', '/prov/account/acc-azure-robotics/bills', query, 'rta-robotics');
  // Two ways to one sum: the team's bill and the shared account's own bill, both in EUR, may
  // differ by less than half a cent.
  expect(bill.payment.curr.total).toBeCloseTo(own.data.dataPlane.bills[0].payment.curr.total, 2);
});

test('whom something is shared with reads that part of it, as long as the share lasts', async () => {
  const part = (...values: string[]) => ({ dimensions: [{ key: 'service', values }] });
  const { id, path } = await share('acc-ali-china', part('Elastic Compute Service', 'ApsaraDB RDS'));
  const received = async () => (await reader('GET', '/shared/targets')).data.userTargets.sharedAccounts;
  // An array here must match in length too, so the reader may hold no other share yet. That ties
  // this test to its place before those that leave shares behind.
  expect(await received()).toMatchObject([{ rbacAccessId: id, adminEmail: 'nora.halvorsen@larkfield.example' }]);
  expect(await servicesOf(reader, 'acc-ali-china', id)).toEqual(['ApsaraDB RDS', 'Elastic Compute Service']);
  // They see when it was synced, and nothing of other accounts.
  const synced = (await reader('GET', '/job/latest-sync')).data.jobList;
  expect(synced.map(({ accountId }: { accountId: string }) => accountId)).toEqual(['acc-ali-china']);
  // A part of the costs says nothing about the money of the whole account.
  const balance = '/prov/account/acc-ali-china/balance';
  expect((await nora('GET', balance)).data.balance.amount).toBeGreaterThan(0);
  // The answer is empty data, not a balance of 0, which would be a statement too.
  expect((await reader('GET', balance, undefined, id)).data).toEqual({});

  const target = { id, targetType: 'account', targetId: 'acc-ali-china' };
  // Changing the attributes keeps the grant's id, so the same `id` reads something else
  // afterwards: the two services from before are gone, storage is there.
  await nora('PUT', path, { ...target, attributes: part('Object Storage Service') });
  expect(await servicesOf(reader, 'acc-ali-china', id)).toEqual(['Object Storage Service']);
  await nora('DELETE', `${path}/${id}`);
  expect(await servicesOf(reader, 'acc-ali-china', id)).toBe(403);
  expect(await received()).toEqual([]);
});

test('an organisation has the costs of a team’s account as long as its owner is in the team', async () => {
  // `ines` takes `nora` out of the team and puts her back; the team's share itself is left alone.
  const members = (method: string) => ines(method, '/rbac/users/rcp-nora/teams', { teamIds: ['team-cost-review'] });
  const bills = `${group}/bills`;
  const query = { ...monthOf(month), rulesetId: 'rules-org-larkfield', toCurrency: 'USD' };
  const accountIds = async () => {
    const { data } = await nora('POST', bills, query);
    return data.dataPlane.bills[0].billByAccount.map(({ accountId }: { accountId: string }) => accountId);
  };
  expect(await accountIds()).toContain('acc-azure-robotics');
  await members('DELETE');
  expect(await accountIds()).not.toContain('acc-azure-robotics');
  // The account returns with the membership and no further call, so leaving the team hides its
  // costs but doesn't undo its place in the organisation. This also restores the membership for
  // the tests that follow.
  await members('POST');
  expect(await accountIds()).toContain('acc-azure-robotics');
});

/**
 * These bodies must fit the schemas of their routes. The server checks a body before the route
 * runs, so a malformed one would be turned down there and the test would learn nothing about
 * rights.
 */
const alert = {
  title: 'Own',
  groupBy: 'service',
  billType: 'payment',
  webhookId: 'channel-costs',
  checkAllGroups: false,
};
const params = { groupBy: 'service', groupKey: '', params: { sensitivity: 1 }, applyToAll: true };
const unitParams = { rulesetId: 'rules-org-larkfield', groupId: 'org-larkfield', params: {}, applyToAll: true };
const days = { start: `${month}-01`, end: `${month}-28` };
const months = { timePeriod: { start: month, end: month } };
const discount = { duration: days, detail: { discount: 0.5 } };
const factor = { desc: '', duration: days, factor: 0.5 };
const grant = { targetType: 'account', targetId: 'acc-aws-shop', attributes: {} };
const ofShop = { accountId: 'acc-aws-shop', rbacAccessId: '' };
const ruleset = `${group}/ruleset/rules-org-larkfield`;
const units = [{ unitId: 'unit-data', coverage: 1 }];
/**
 * The target is on this machine, so a message that did get sent would not leave it.
 */
const channel = { type: 'Slack', name: 'Mine', url: 'http://127.0.0.1:9/' };
const webhook = '/notification/webhook/channel-costs';
const report = { type: 'pBill', name: 'Mine', spec: '0 9 * * *', payload: {} };
const rule = { thresholdPercentage: 1, webhookId: 'channel-costs', isEnabled: true };
const bucket = { name: 'b', provider: 'AWS', accessKey: 'k', secretKey: 's', region: 'r', bucket: 'bucket' };
const exported = '/export/bill/export-archive';
const subscribed = `${group}/bills/anomaly/subscription`;
const orgAlert = { ...alert, rulesetId: 'rules-org-larkfield', unitId: 'unit-data' };
const accounts = { accountIds: ['acc-aws-shop'] };
const job = '/job/r-azure-office-expired';

/** Every call by which something of somebody else's could be changed, sent or used. */
const writes: [method: string, path: string, body?: object][] = [
  ['POST', shop, { name: 'Mine' }],
  ['DELETE', shop],
  ['POST', `${shop}/billApi`, { billApi: 'x' }],
  ['POST', `${shop}/lock`],
  ['POST', `${shop}/unlock`],
  ['POST', `${shop}/bill/lock?month=${month}`],
  ['POST', `${shop}/bill/unlock?month=${month}`],
  ['PUT', `${shop}/discount`, { ...discount, type: 'PercentageStdType', enabled: true }],
  ['POST', `${shop}/discount`, { ...discount, id: 'x' }],
  ['DELETE', `${shop}/discount/x`],
  ['POST', `${shop}/discount/x/enable`],
  ['POST', `${shop}/discount/x/disable`],
  ['POST', `${shop}/bill/override`, { timestamp: month, groupBy: 'service', overrides: [] }],
  [
    'POST',
    `${shop}/bills/clear`,
    { ...months, includes: { dimensions: [{ key: 'service', values: ['Amazon EC2'] }] } },
  ],
  ['POST', `${shop}/bills/purge`, months],
  ['POST', `${shop}/bill/skip`, { includes: { dimensions: [] } }],
  ['POST', `${shop}/raw`, { billList: [{ month, amount: 1 }] }],
  ['PUT', `${shop}/reseller`, { ...factor, enabled: true }],
  ['POST', `${shop}/reseller`, { ...factor, id: 'x' }],
  ['DELETE', `${shop}/reseller/x`],
  ['POST', `${shop}/reseller/x/enable`],
  ['POST', `${shop}/reseller/x/disable`],
  ['POST', `${shop}/bill/anomaly/params/ondemand`, params],
  ['POST', `${shop}/bill/anomaly/params/subscription`, params],
  ['POST', `${shop}/bills/anomaly/subscription/alert-shop`, alert],
  ['DELETE', `${shop}/bills/anomaly/subscription/alert-shop`],
  ['POST', `${shop}/bills/anomaly/subscription/alert-shop/notify`],
  ['POST', `${shop}/bills/anomaly/subscription/alert-shop/events`, { scope: {} }],
  ['POST', group, { name: 'Mine' }],
  ['DELETE', group],
  ['PUT', `${group}/unit`, { name: 'Mine' }],
  ['POST', `${group}/unit`, { id: 'unit-data', name: 'Mine' }],
  ['DELETE', `${group}/unit/unit-data`],
  ['POST', `${group}/mount`, { domainIdRemote: 'org-platforms' }],
  ['POST', `${group}/unmount`, { id: 'mount-platform' }],
  ['POST', `${group}/mount/update`, { id: 'mount-platform', nameOverride: 'Mine' }],
  ['POST', `${ruleset}/combos/set`, { ...ofShop, month: '', units, all: true }],
  ['POST', `${ruleset}/account/bind`, { ...ofShop, bind: false }],
  ['POST', `${ruleset}/account/mode`, { ...ofShop, month: '', mode: 'dim', key: '' }],
  ['POST', `${ruleset}/months/exception`, { month }],
  ['POST', `${ruleset}/months/exception/delete`, { month }],
  ['POST', `${ruleset}/months/lock`, { month, lock: true }],
  [
    'POST',
    `${group}/ruleset/resource/mapping/set`,
    { ...ofShop, rulesetId: 'rules-org-larkfield', listMonth: month, filter: { unitId: 'unit-data' } },
  ],
  ['POST', `${group}/bill/anomaly/params/ondemand`, unitParams],
  ['POST', `${group}/bill/anomaly/params/subscription`, unitParams],
  ['POST', `${subscribed}/alert-data`, orgAlert],
  ['DELETE', `${subscribed}/alert-data`],
  ['POST', `${subscribed}/alert-data/notify`],
  ['POST', `${subscribed}/alert-data/events`, { scope: {} }],
  ['DELETE', '/rbac/users/rcp-u-tomas'],
  ['POST', '/rbac/users/rcp-u-tomas/teams', { teamIds: ['team-finance'] }],
  ['DELETE', '/rbac/users/rcp-u-tomas/teams', { teamIds: ['team-finance'] }],
  ['PUT', '/rbac/teams/team-finance', { teamName: 'Mine' }],
  ['DELETE', '/rbac/teams/team-finance'],
  ['POST', '/rbac/teams/team-finance/members', { rbacUserIds: ['rcp-u-mei'] }],
  ['POST', '/rbac/users/rcp-u-tomas/access', grant],
  ['PUT', '/rbac/users/rcp-u-tomas/access', { ...grant, id: 'ra-shop-tomas' }],
  ['DELETE', '/rbac/users/rcp-u-tomas/access/ra-shop-tomas'],
  ['POST', '/rbac/teams/team-finance/access', grant],
  ['PUT', '/rbac/teams/team-finance/access', { ...grant, id: 'rta-shop' }],
  ['DELETE', '/rbac/teams/team-finance/access/rta-shop'],
  ['POST', '/vt/key/vt-product', { desc: 'Mine' }],
  ['DELETE', '/vt/key/vt-product'],
  ['POST', '/vt/key/vt-product/value', { values: ['Mine'] }],
  ['POST', '/vt/key/vt-product/value/vt-product-1', { desc: 'Mine' }],
  ['DELETE', '/vt/key/vt-product/value/vt-product-1'],
  [
    'POST',
    '/vt/mapping/groups/update',
    {
      accountId: 'acc-aws-shop',
      keyId: 'vt-product',
      valId: 'vt-product-1',
      mrns: ['x'],
      includes: { dimensions: [] },
    },
  ],
  ['DELETE', '/vt/mapping/groups/vg-vt-product-1-acc-aws-shop'],
  ['POST', '/vt/mapping/groups/restart', { groupId: 'vg-vt-product-1-acc-aws-shop' }],
  ['POST', '/vt/mapping/groups/materialize', { groupId: 'vg-vt-product-1-acc-gcp-data' }],
  ['POST', '/vt/account/acc-aws-shop/key/vt-product/mode', { mode: 'dim' }],
  ['POST', '/exchange/override', { date: month, rateList: [{ currencyCode: 'EUR', rateValue: 5 }] }],
  ['POST', '/job/sync-bills', accounts],
  ['POST', '/job/sync-all', accounts],
  ['POST', '/job/sync-resources', accounts],
  ['POST', '/job/export-bills', accounts],
  ['DELETE', job],
  ['POST', `${job}/cancel`],
  ['POST', `${job}/retry`],
  ['POST', webhook, { ...channel, notify: false }],
  ['DELETE', webhook],
  ['POST', `${webhook}/enable`],
  ['POST', `${webhook}/disable`],
  ['POST', `${webhook}/notify/enable`],
  ['POST', `${webhook}/notify/disable`],
  ['POST', `${webhook}/notify`, { payload: { topic: 'PBill', granularity: 'monthly', ...months } }],
  ['PUT', `${webhook}/nf`, report],
  ['POST', `${webhook}/nf/nf-4b7e21`, report],
  ['DELETE', `${webhook}/nf/nf-4b7e21`],
  ['POST', `${webhook}/nf/nf-4b7e21/enable`],
  ['POST', `${webhook}/nf/nf-4b7e21/disable`],
  ['POST', `${webhook}/nf/nf-4b7e21/send`],
  ['PUT', '/budgets/budget-1', { name: 'Mine', targetType: 'account' }],
  ['DELETE', '/budgets/budget-1'],
  ['POST', '/budgets/budget-1/alert-rules', rule],
  ['PUT', '/budgets/budget-1/alert-rules/x', rule],
  ['DELETE', '/budgets/budget-1/alert-rules/x'],
  ['PUT', '/dashboards/dash-review', { dashboard: { name: 'Mine' } }],
  ['DELETE', '/dashboards/dash-review'],
  ['POST', exported, bucket],
  ['DELETE', exported],
  ['POST', `${exported}/files`, { pageCount: 1 }],
];

/** These make something of the caller's own, or send with it. */
const own = [
  'PUT /v1/qan/login',
  'PUT /v1/qan/signup',
  'PUT /v1/qan/prov/account',
  'POST /v1/qan/prov/account/:accountId/bills/anomaly/subscription',
  'POST /v1/qan/prov/account/:accountId/bills/anomaly/notify',
  'PUT /v1/qan/domain',
  'POST /v1/qan/domain/:domainId/bills/anomaly/subscription/create',
  'POST /v1/qan/domain/:domainId/bills/anomaly/notify',
  'POST /v1/qan/rbac/users',
  'POST /v1/qan/rbac/teams',
  'POST /v1/qan/vt',
  'PUT /v1/qan/notification/webhook',
  'POST /v1/qan/budgets',
  'POST /v1/qan/dashboards',
  'PUT /v1/qan/export/bill',
];

test('no write of any family is missing here', () => {
  const find = createRouter(routes);
  // Turns each tried path into its route object, so that paths with different ids count as one
  // route. The router is given paths without a query, hence the cut at `?`:
  // `/bill/lock?month=2026-02` becomes `/bill/lock`. A path that fits no route adds undefined, and
  // the route it was meant for stays in `missing`.
  const tried = new Set(writes.map(([method, path]) => find(method, `/v1/qan${path.split('?')[0]}`)?.route));
  // `PUT` and `DELETE` always count, `POST` only if the path is a write route or belongs to
  // `rbac`, because calls that merely read, such as `/bills`, are `POST` too.
  const changes = routes.filter(
    ({ method, path }) =>
      ['PUT', 'DELETE'].includes(method) || (method === 'POST' && (isWriteRoute(path) || /rbac/.test(path))),
  );
  const missing = changes.filter(route => !tried.has(route)).map(({ method, path }) => `${method} ${path}`);
  // Equality works both ways: a new write route must be added to `writes` or `own`, and an entry
  // of `own` that no longer has a route, or is tried by now, fails as well.
  expect(missing.toSorted()).toEqual(own.toSorted());
});

/** All that belongs to others than the reader, in short. */
async function othersData(): Promise<object> {
  // One fingerprint per kind of record and per table. The rows are put in order before they are
  // joined, as PostgreSQL promises none and the hash depends on it. Records of the reader are left
  // out because they may change; corrections and charges are compared by their number alone.
  const { rows } = await database.query<{ name: string; content: string }>(`
    select kind as name, md5(string_agg(md5(records::text), '' order by id)) as content from qan.records
      where owner <> (select id from qan.users where email = 'reader@larkfield.example') group by kind
    union all select 'shares', md5(string_agg(shares::text, '' order by shares::text)) from qan.shares
    union all select 'bound', md5(string_agg(bound::text, '' order by bound::text)) from qan.bound_accounts bound
    union all select 'months', md5(string_agg(months::text, '' order by months::text)) from qan.ruleset_months months
    union all select 'tagged', md5(string_agg(tagged::text, '' order by tagged::text)) from qan.tagged_items tagged
    union all select 'corrections', count(*)::text from qan.corrections
    union all select 'charges', count(*)::text from qan.charges`);
  return Object.fromEntries(rows.map(({ name, content }) => [name, content]));
}

test('whoever reads what others share changes nothing of theirs', async () => {
  const account = await share('acc-aws-shop');
  const organisation = await share('org-larkfield', { domainId: 'org-larkfield', unitId: '' });
  // First a call that must succeed: without it, a grant that never worked could give the same 403s
  // below.
  expect((await reader('POST', `${shop}/bills`, monthOf(month), account.id)).status).toBe(200);
  // Plants the alert that the `alert-data` paths name, so these calls aim at something real. It
  // has to be there before the first `othersData`, or it would count as a change.
  await database.query(`
    insert into qan.records (kind, id, owner, data)
    values ('alertSubscription', 'alert-data', 'workspace', '{"scope": "org-larkfield/unit-data/rules-org-larkfield"}')`);
  const before = await othersData();
  for (const [method, path, body] of writes) {
    // Calls on an organisation carry the organisation's grant, the rest the account's, so a
    // refusal there isn't due to a grant of the wrong kind.
    const held = path.startsWith('/domain/') ? organisation.id : account.id;
    const statuses = [await reader(method, path, body, held), await reader(method, path, body)].map(
      ({ status }) => status,
    );
    // With the grant a write is forbidden, 403; without it the thing seems not to exist, 404. The
    // exchange rates are 403 both ways.
    const expected = path === '/exchange/override' ? [403, 403] : [403, 404];
    expect([method, path, ...statuses]).toEqual([method, path, ...expected]);
  }
  // The statuses alone wouldn't show a call that changes something first and refuses afterwards.
  expect(await othersData()).toEqual(before);
});

test('nobody has the bills of others written into their own bucket', async () => {
  // The export is the reader's own, so what the 404 refuses is the account id in the change. The
  // grant for that account still stands from the test above, but holding it isn't enough here.
  const { id } = (await reader('PUT', '/export/bill', bucket)).data.billExport;
  const change = { ...bucket, accountIds: ['acc-aws-shop'] };
  expect((await reader('POST', `/export/bill/${id}`, change)).status).toBe(404);
});

test('who holds a share has alerts of their own, and the owner’s are out of sight', async () => {
  const { id: held, path } = await share('acc-aws-shop');
  await reader('PUT', '/notification/webhook', { ...channel, name: 'Own' });
  const [{ id: webhookId }] = (await reader('GET', '/notification/webhook')).data.webhookList;
  const alerts = `${shop}/bills/anomaly/subscription`;
  const titles = async (call: Call, by?: string) =>
    (await call('GET', alerts, undefined, by)).data.list.map(({ title }: { title: string }) => title);
  expect(await titles(reader, held)).toEqual([]);
  // The same alert twice: with `channel-costs`, which isn't the reader's, it is refused; with the
  // reader's own channel it is accepted.
  expect((await reader('POST', alerts, alert, held)).status).toBe(403);
  expect((await reader('POST', alerts, { ...alert, webhookId }, held)).code).toBe(0);
  expect(await titles(reader, held)).toEqual(['Own']);
  // The owner's list doesn't reveal the title `Own`; its second entry has an empty one.
  expect(await titles(nora)).toEqual(['Web shop · anomaly alerts', '']);

  const [{ id }] = (await reader('GET', alerts, undefined, held)).data.list;
  expect((await reader('POST', `${alerts}/${id}`, { ...alert, webhookId, title: 'Renamed' }, held)).code).toBe(0);
  expect(await titles(reader, held)).toEqual(['Renamed']);
  // Owning the account isn't enough to delete an alert that someone else has set on it.
  expect((await nora('DELETE', `${alerts}/${id}`)).status).toBe(403);
  await nora('DELETE', `${path}/${held}`);
  // The alert is the reader's, but the call reaches it through the grant, and that is gone: 403.
  expect((await reader('DELETE', `${alerts}/${id}`, undefined, held)).status).toBe(403);
});
