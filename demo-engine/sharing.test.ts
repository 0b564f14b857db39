import { read, utils } from '@e965/xlsx';
import pg from 'pg';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { isWriteRoute } from '#common/isWriteRoute.ts';
import { families } from './families.ts';
import { createRouter } from './router.ts';
import { type Answer, startDemoEngine, type TestEngine } from './testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from './testing/startPostgres.ts';

let postgres: TestPostgres;
let engine: TestEngine;
let database: pg.Client;

/* oxlint-disable typescript/no-explicit-any -- what the engine answers is read as it comes */

type Call = (method: string, path: string, body?: unknown, grant?: string) => Promise<Answer>;
let nora: Call;
let ines: Call;
let reader: Call;

async function signedIn(email: string): Promise<Call> {
  const credentials = { email, password: 'a long password' };
  const signedUp = await engine.call('PUT', '/v1/qan/signup', credentials);
  const { accessToken } = (signedUp.code === 0 ? signedUp : await engine.call('PUT', '/v1/qan/login', credentials))
    .data;
  return (method, path, body, grant) =>
    engine.call(method, `/v1/qan${path}`, body, {
      authorization: `Bearer ${accessToken}`,
      ...(grant && { 'x-rbac-access-id': grant }),
    });
}

beforeAll(async () => {
  postgres = await startPostgres();
  engine = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-03-18', TESVO_DEMO_TEAM: 'a long password' });
  nora = await signedIn('nora.halvorsen@larkfield.example');
  ines = await signedIn('ines.okafor@larkfield.example');
  reader = await signedIn('reader@larkfield.example');
  database = new pg.Client({ host: '127.0.0.1', port: postgres.port, user: postgres.user, database: 'qan_demo' });
  await database.connect();
});

afterAll(async () => {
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
  const targetType = targetId.startsWith('acc-') ? 'account' : 'unit';
  const granted = await nora('POST', `/rbac/users/${rbacUserId}/access`, { targetType, targetId, attributes });
  expect(granted.error).toBeUndefined();
  const { userAccesses } = (await nora('GET', `/rbac/users/${rbacUserId}`)).data.rbacUser;
  return { id: userAccesses.at(-1).id as string, path: `/rbac/users/${rbacUserId}/access`, rbacUserId };
}

const monthOf = (start: string, groupBy = 'service') => ({
  granularity: 'monthly',
  groupBy,
  timePeriod: { start, end: start },
  includes: { dimensions: [] },
  toCurrency: '',
});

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
    expect([path, (await fresh('GET', path)).data[list]]).toEqual([path, []]);
  }
});

test('a share opens what it covers and nothing else', async () => {
  expect(await servicesOf(nora, 'acc-azure-robotics', '')).toBe(404);
  expect(await servicesOf(nora, 'acc-aws-research', 'rta-robotics')).toBe(403);
  // The colleague shares two of the three services.
  expect(await servicesOf(nora, 'acc-azure-robotics', 'rta-robotics')).toEqual(['SQL Database', 'Virtual Machines']);

  // Nobody shares what isn't theirs.
  const lent = { targetType: 'account', targetId: 'acc-azure-robotics', attributes: {} };
  expect((await nora('POST', '/rbac/teams/team-finance/access', lent)).status).toBe(404);

  const sheet = await nora('POST', '/prov/bill/excel', { month, userShareOnly: true });
  const { Sheets, SheetNames } = read(sheet.bytes);
  const rows = utils.sheet_to_json<string[]>(Sheets[SheetNames[0]!]!, { header: 1 });
  expect([...new Set(rows.map(([name]) => name))]).toEqual(['Account', 'Materials research', 'Total']);

  // The bill of what a team shares holds no more than the share does, and files say so.
  const teamShareOnly = { enabled: true, teamId: 'team-cost-review' };
  const part = 'Virtual Machines, SQL Database';
  const ofTeam = await nora('POST', '/prov/bill/excel', { month, teamShareOnly });
  const named = [sheet, ofTeam].map(({ headers }) => headers.get('content-disposition'));
  expect(named).toEqual([expect.stringContaining('with_me'), expect.stringContaining('Cost_review')]);
  const robotics = read(ofTeam.bytes);
  expect(utils.sheet_to_csv(robotics.Sheets[robotics.SheetNames[0]!]!)).toContain(part);
  const file = await nora(
    'GET',
    `/prov/account/acc-azure-robotics/bill/excel?month=${month}`,
    undefined,
    'rta-robotics',
  );
  expect(file.headers.get('content-disposition')).toContain(encodeURIComponent(part));
  const unit = await nora('POST', '/shared/bill/excel', { month }, 'ra-robotics-unit');
  expect(unit.headers.get('content-disposition')).toContain(encodeURIComponent('Larkfield Operations-Robotics'));
  const { bill } = (await nora('POST', '/prov/bill', { month, toCurrency: 'EUR', teamShareOnly })).data.dataPlane;
  const query = { ...monthOf(month), toCurrency: 'EUR' };
  const own = await nora('POST', '/prov/account/acc-azure-robotics/bills', query, 'rta-robotics');
  expect(bill.payment.curr.total).toBeCloseTo(own.data.dataPlane.bills[0].payment.curr.total, 2);
});

test('whom something is shared with reads that part of it, as long as the share lasts', async () => {
  const part = (...values: string[]) => ({ dimensions: [{ key: 'service', values }] });
  const { id, path } = await share('acc-ali-china', part('Elastic Compute Service', 'ApsaraDB RDS'));
  const received = async () => (await reader('GET', '/shared/targets')).data.userTargets.sharedAccounts;
  expect(await received()).toMatchObject([{ rbacAccessId: id, adminEmail: 'nora.halvorsen@larkfield.example' }]);
  expect(await servicesOf(reader, 'acc-ali-china', id)).toEqual(['ApsaraDB RDS', 'Elastic Compute Service']);
  // They see when it was synced, and nothing of other accounts.
  const synced = (await reader('GET', '/job/latest-sync')).data.jobList;
  expect(synced.map(({ accountId }: { accountId: string }) => accountId)).toEqual(['acc-ali-china']);
  // A part of the costs says nothing about the money of the whole account.
  const balance = '/prov/account/acc-ali-china/balance';
  expect((await nora('GET', balance)).data.balance.amount).toBeGreaterThan(0);
  expect((await reader('GET', balance, undefined, id)).data).toEqual({});

  const target = { id, targetType: 'account', targetId: 'acc-ali-china' };
  await nora('PUT', path, { ...target, attributes: part('Object Storage Service') });
  expect(await servicesOf(reader, 'acc-ali-china', id)).toEqual(['Object Storage Service']);
  // The bill of all that is shared has the whole account once its owner shares that, too.
  const { id: whole } = await share('acc-ali-china');
  const { bill } = (await reader('POST', '/prov/bill', { month, toCurrency: 'CNY', userShareOnly: true })).data
    .dataPlane;
  const own = (await nora('POST', '/prov/account/acc-ali-china/bills', monthOf(month))).data.dataPlane.bills[0];
  expect(bill.payment.curr.total).toBeCloseTo(own.payment.curr.total, 2);
  await nora('DELETE', `${path}/${whole}`);
  await nora('DELETE', `${path}/${id}`);
  expect(await servicesOf(reader, 'acc-ali-china', id)).toBe(403);
  expect(await received()).toEqual([]);
});

test('all that is shared has every part of an account, and what two of them hold once', async () => {
  const [services, teams] = [['Amazon EC2', 'Amazon S3'], ['web-shop']];
  const byService = { dimensions: [{ key: 'service', values: services }] };
  const byTeam = { dimensions: [], tag: { key: 'team', values: teams } };
  const shares = [await share('acc-aws-shop', byService), await share('acc-aws-shop', byTeam)];
  const total = async (includes: object) => {
    const { data } = await nora('POST', `${shop}/bills`, { ...monthOf(month), includes });
    return data.dataPlane.bills[0].payment.curr.total;
  };
  const both = (await total(byService)) + (await total(byTeam)) - (await total({ ...byService, tag: byTeam.tag }));
  const query = { month, toCurrency: 'USD', userShareOnly: true };
  const { bill } = (await reader('POST', '/prov/bill', query)).data.dataPlane;
  expect(bill.payment.curr.total).toBeCloseTo(both, 2);
  const { Sheets, SheetNames } = read((await reader('POST', '/prov/bill/excel', query)).bytes);
  expect(utils.sheet_to_csv(Sheets[SheetNames[0]!]!)).toContain(
    'Larkfield Shop · Amazon EC2, Amazon S3; Larkfield Shop · team: web-shop',
  );
  // An organisation takes one of them, which its owner chooses.
  const { statusList } = (await reader('GET', `/prov/bill/status?month=${month}`)).data;
  expect(statusList.map(({ rbacAccessId }: any) => rbacAccessId)).toEqual(shares.map(({ id }) => id));
  for (const { id, path } of shares) await nora('DELETE', `${path}/${id}`);
});

test('an organisation has the costs of a team’s account as long as its owner is in the team, and names what it lacks then', async () => {
  const members = (method: string) => ines(method, '/rbac/users/rcp-nora/teams', { teamIds: ['team-cost-review'] });
  const bills = `${group}/bills`;
  const query = { ...monthOf(month), rulesetId: 'rules-org-larkfield', toCurrency: 'USD' };
  const billed = async (path = bills) => {
    const { billByAccount, withdrawnAccounts } = (await nora('POST', path, query)).data.dataPlane.bills[0];
    const isBilled = billByAccount.some(({ accountId }: { accountId: string }) => accountId === 'acc-azure-robotics');
    return { isBilled, withdrawnAccounts };
  };
  expect(await billed()).toEqual({ isBilled: true });
  await members('DELETE');
  expect(await billed()).toEqual({ isBilled: false, withdrawnAccounts: ['Warehouse robotics'] });
  // The other cost centres lack nothing.
  expect(await billed(`${group}/unit/unit-data/bills`)).toEqual({ isBilled: false });
  const sheet = read((await nora('POST', `${group}/bill/excel`, { month })).bytes);
  expect(utils.sheet_to_csv(sheet.Sheets[sheet.SheetNames[0]!]!)).toMatch(
    /Not included: Unassigned \(\$[\d,.]+\), Warehouse robotics/,
  );
  const { list } = (await nora('GET', `${ruleset}/accounts`)).data;
  expect(list.find(({ accountId }: any) => accountId === 'acc-azure-robotics').accountName).toBe('Warehouse robotics');

  // A month that is locked meanwhile lacks it for good, and goes on saying so.
  const lock = (value: boolean, locked = month) =>
    nora('POST', `${ruleset}/months/lock`, { month: locked, lock: value });
  await lock(true);
  await members('POST');
  expect((await billed()).withdrawnAccounts).toEqual(['Warehouse robotics']);
  const coverage = (await nora('GET', `${ruleset}/months/coverage?year=2026`)).data.list;
  expect(coverage.map(({ status }: any) => status)).toEqual(['ok', 'ok', 'ok']);
  await lock(false);
  expect(await billed()).toEqual({ isBilled: true });

  // After a locked month it is known what the account cost before, but not that it costs nothing now.
  await lock(true, '2026-01');
  await members('DELETE');
  const { billByAccount } = (await nora('POST', bills, query)).data.dataPlane.bills[0];
  const unknown = billByAccount.filter(({ noData }: { noData: boolean }) => noData);
  expect(unknown).toMatchObject([
    { accountId: 'acc-azure-robotics', payment: { prev: { total: expect.any(Number) } } },
  ]);
  await members('POST');
  await lock(false, '2026-01');
});

test('an organisation tells an account of which a colleague shares only a part from a whole one, also in files and messages', async () => {
  const target = { id: 'rta-robotics', targetType: 'account', targetId: 'acc-azure-robotics' };
  const { attributes } = (await nora('GET', '/shared/accesses/rta-robotics')).data.sharedAccess;
  const partsAfter = async (shared: object) => {
    expect((await ines('PUT', '/rbac/teams/team-cost-review/access', { ...target, attributes: shared })).code).toBe(0);
    const query = { ...monthOf(month), rulesetId: 'rules-org-larkfield', toCurrency: 'USD' };
    const { billByAccount, partAccounts } = (await nora('POST', `${group}/bills`, query)).data.dataPlane.bills[0];
    const { Sheets, SheetNames } = read((await nora('POST', `${group}/bill/excel`, { month })).bytes);
    const view = { topic: 'UBill', domainId: 'org-larkfield', ...monthOf(month), toCurrency: 'USD' };
    await nora('POST', '/notification/webhook/channel-platform/notify', { payload: view });
    const budget = { name: 'Group', targetType: 'unit', targetId: 'org-larkfield', attributes: ofGroup, budgetPeriods };
    const { id } = (await nora('POST', '/budgets', budget)).data.budget;
    await nora('POST', `/budgets/${id}/alert-rules`, { ...rule, webhookId: 'channel-platform' });
    const sendings = (await engine.control('GET', '/sendings')) as { topic: string; subject: string; text: string }[];
    const messages = [
      sendings.findLast(({ topic }) => topic === 'UBill'),
      sendings.find(({ subject }) => subject === id),
    ];
    return {
      marked: billByAccount.flatMap(({ isPart, accountName }: any) => (isPart ? accountName : [])),
      partAccounts,
      remark: /Only a part [^,]*/.exec(utils.sheet_to_csv(Sheets[SheetNames[0]!]!))?.[0],
      told: messages.map(message => /Only partly .*/.exec(message!.text)?.[0]),
    };
  };
  const ofGroup = { domainId: 'org-larkfield', rulesetId: 'rules-org-larkfield' };
  const budgetPeriods = [{ id: '', startDate: '2026-03-01', endDate: '2026-03-31', amount: 1, currency: 'USD' }];
  expect(await partsAfter({})).toEqual({ marked: [], told: [undefined, undefined] });
  const noted = {
    partAccounts: ['Warehouse robotics'],
    remark: 'Only a part of the costs is shared: Warehouse robotics',
    told: Array(2).fill('Only partly included: Warehouse robotics'),
  };
  // Of a service that has cost nothing the bill has no account.
  const unused = { dimensions: [{ key: 'service', values: ['Azure DNS'] }] };
  expect(await partsAfter(unused)).toEqual({ marked: [], ...noted });
  expect(await partsAfter(attributes)).toEqual({ marked: ['Warehouse robotics'], ...noted });
});

test('what was withdrawn and is shared anew is divided and reported as before', async () => {
  const renew = async (holder: string, grant: string, target: object) => {
    await ines('DELETE', `${holder}/access/${grant}`);
    expect((await ines('POST', `${holder}/access`, target)).code).toBe(0);
  };
  await renew('/rbac/users/rcp-nora', 'ra-research', { targetType: 'account', targetId: 'acc-aws-research' });
  const sent = await nora('POST', '/notification/webhook/channel-costs/nf/nf-a2b06c/send');
  expect(sent.error?.message).toMatch(/^Nothing was sent: sample data/);

  const query = { ...monthOf(month), rulesetId: 'rules-org-larkfield', toCurrency: 'USD' };
  const robotics = async (start = month) => {
    const { data } = await nora('POST', `${group}/bills`, { ...query, timePeriod: { start, end: start } });
    const { billByAccount } = data.dataPlane.bills[0];
    return billByAccount
      .filter((each: any) => each.accountId === 'acc-azure-robotics')
      .map(({ payment: { curr, prev } }: any) => [curr.total, prev.total]);
  };
  // December is locked.
  const [before, afterLocked] = [await robotics(), await robotics('2026-01')];
  const { attributes } = (await nora('GET', '/shared/accesses/rta-robotics')).data.sharedAccess;
  const target = { targetType: 'account', targetId: 'acc-azure-robotics', attributes };
  await renew('/rbac/teams/team-cost-review', 'rta-robotics', target);
  expect([await robotics(), await robotics('2026-01')]).toEqual([before, afterLocked]);

  // A share of one's own takes the place of the team's, for the editor as well.
  expect((await ines('POST', '/rbac/users/rcp-nora/access', target)).code).toBe(0);
  await ines('DELETE', '/rbac/users/rcp-nora/teams', { teamIds: ['team-cost-review'] });
  expect([await robotics(), await robotics('2026-01')]).toEqual([before, afterLocked]);
  const { list } = (await nora('GET', `${group}/ruleset/rules-org-larkfield/accounts`)).data;
  const { rbacAccessId } = list.find((each: any) => each.accountId === 'acc-azure-robotics');
  expect(await servicesOf(nora, 'acc-azure-robotics', rbacAccessId)).toHaveLength(2);
  await ines('POST', '/rbac/users/rcp-nora/teams', { teamIds: ['team-cost-review'] });
});

test('a report of a shared cost centre never tells of another one that its share covers since, and goes on while any covers the first', async () => {
  const path = '/notification/webhook/channel-costs/nf';
  const domain = { domainId: 'org-operations', ruleset: 'rules-org-operations', unitId: 'unit-robotics' };
  const payload = { domain, rbacAccessId: 'ra-robotics-unit', toCurrency: 'USD' };
  expect((await nora('PUT', path, { type: 'uBillRbac', name: 'Of Ines', spec: '0 9 * * *', payload })).code).toBe(0);
  const { notificationList } = (await nora('GET', path)).data;
  const { id } = notificationList.find(({ name }: { name: string }) => name === 'Of Ines');
  const sentFor = async (targetId: string, unitId: string) => {
    const change = { id: 'ra-robotics-unit', targetType: 'unit', targetId };
    const attributes = { domainId: 'org-operations', unitId };
    expect((await ines('PUT', '/rbac/users/rcp-nora/access', { ...change, attributes })).code).toBe(0);
    expect((await nora('POST', `${path}/${id}/send`)).status).not.toBe(403);
    const sendings = (await engine.control('GET', '/sendings')) as { subject: string; text: string }[];
    const { text } = sendings.findLast(({ subject }) => subject === id)!;
    return ['Research', 'Robotics'].filter(name => text.includes(name));
  };
  // Her team is shared the whole.
  expect(await sentFor('unit-research', 'unit-research')).toEqual(['Robotics']);
  expect(await sentFor('org-operations', '')).toEqual(['Robotics']);
  // Nor where somebody renames it, while the editor has only the whole to offer.
  const listed = (await nora('GET', path)).data.notificationList.find((each: any) => each.id === id);
  const offered = { ...listed.payload, domain: { ...domain, unitId: '' } };
  expect((await nora('POST', `${path}/${id}`, { ...listed, name: 'Renamed', payload: offered })).code).toBe(0);
  expect(await sentFor('org-operations', '')).toEqual(['Robotics']);
  expect(await sentFor('unit-robotics', 'unit-robotics')).toEqual(['Robotics']);
});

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
  const find = createRouter(families);
  const tried = new Set(writes.map(([method, path]) => find(method, `/v1/qan${path.split('?')[0]}`)?.route));
  const changes = families.filter(
    ({ method, path }) =>
      ['PUT', 'DELETE'].includes(method) || (method === 'POST' && (isWriteRoute(path) || /rbac/.test(path))),
  );
  const missing = changes.filter(route => !tried.has(route)).map(({ method, path }) => `${method} ${path}`);
  expect(missing.toSorted()).toEqual(own.toSorted());
});

/** All that belongs to others than the reader, in short. */
async function othersData(): Promise<object> {
  const { rows } = await database.query<{ name: string; content: string }>(`
    select kind as name, md5(string_agg(md5(records::text), '' order by id)) as content from qan.records
      where owner <> (select id from qan.users where email = 'reader@larkfield.example') group by kind
    union all select 'shares', md5(string_agg(shares::text, '' order by shares::text)) from qan.shares
    union all select 'bound', md5(string_agg(bound::text, '' order by bound::text)) from qan.bound_accounts bound
    union all select 'months', md5(string_agg(months::text, '' order by months::text)) from qan.ruleset_months months
    union all select 'tagged', md5(string_agg(tagged::text, '' order by tagged::text)) from qan.tagged_items tagged
    union all select 'corrections', count(*)::text from qan.corrections
    union all select 'charges', count(*)::text from qan.charges
    union all select 'sendings', count(*)::text from qan.sendings`);
  return Object.fromEntries(rows.map(({ name, content }) => [name, content]));
}

test('whoever reads what others share changes nothing of theirs', async () => {
  const account = await share('acc-aws-shop');
  const organisation = await share('org-larkfield', { domainId: 'org-larkfield', unitId: '' });
  expect((await reader('POST', `${shop}/bills`, monthOf(month), account.id)).status).toBe(200);
  await database.query(`
    insert into qan.records (kind, id, owner, data)
    values ('alertSubscription', 'alert-data', 'workspace', '{"scope": "org-larkfield/unit-data/rules-org-larkfield"}')`);
  const before = await othersData();
  for (const [method, path, body] of writes) {
    const held = path.startsWith('/domain/') ? organisation.id : account.id;
    const statuses = [await reader(method, path, body, held), await reader(method, path, body)].map(
      ({ status }) => status,
    );
    const expected = path === '/exchange/override' ? [403, 403] : [403, 404];
    expect([method, path, ...statuses]).toEqual([method, path, ...expected]);
  }
  expect(await othersData()).toEqual(before);
});

test('nobody has the bills of others written into their own bucket', async () => {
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
  expect((await reader('POST', alerts, alert, held)).status).toBe(403);
  expect((await reader('POST', alerts, { ...alert, webhookId }, held)).code).toBe(0);
  expect(await titles(reader, held)).toEqual(['Own']);
  expect(await titles(nora)).toEqual(['Web shop · anomaly alerts', '']);

  const [{ id }] = (await reader('GET', alerts, undefined, held)).data.list;
  expect((await reader('POST', `${alerts}/${id}`, { ...alert, webhookId, title: 'Renamed' }, held)).code).toBe(0);
  expect(await titles(reader, held)).toEqual(['Renamed']);
  expect((await nora('DELETE', `${alerts}/${id}`)).status).toBe(403);
  await nora('DELETE', `${path}/${held}`);
  expect((await reader('DELETE', `${alerts}/${id}`, undefined, held)).status).toBe(403);
});

test('whom a cost centre is shared with isn’t told the names of what others bear', async () => {
  const { id } = await share('unit-logistics', { domainId: 'org-larkfield', unitId: 'unit-logistics' });
  const { data } = await reader('GET', `${ruleset}/mapping/${month}`, undefined, id);
  const names = data.monthlyMapping.accountMappingList.map(({ groupMappingList }: any) =>
    groupMappingList.flatMap(({ groupKey }: any) => groupKey || []),
  );
  expect(names).toEqual([['Amazon SNS'], ['物流'], ['Virtual Machines', 'SQL Database']]);
});

test('an organisation names a colleague’s account that was deleted, in the months of which it lacks costs', async () => {
  expect((await ines('DELETE', '/prov/account/acc-azure-robotics')).code).toBe(0);
  const query = { ...monthOf(month), rulesetId: 'rules-org-larkfield', toCurrency: 'USD' };
  const lacking = async (start: string) => {
    const { data } = await nora('POST', `${group}/bills`, { ...query, timePeriod: { start, end: start } });
    return data.dataPlane.bills[0].withdrawnAccounts;
  };
  expect([await lacking(month), await lacking('2019-01')]).toEqual([['Warehouse robotics'], undefined]);
});

test('one of several cost centres of a name is told apart where it is shared, for both sides', async () => {
  const { id, rbacUserId } = await share('unit-finance', { domainId: 'org-larkfield', unitId: 'unit-finance' });
  const names = async () => {
    const [received, given] = [await reader('GET', '/shared/targets'), await nora('GET', `/rbac/users/${rbacUserId}`)];
    return [
      received.data.userTargets.sharedUnits.find((unit: any) => unit.rbacAccessId === id).name,
      given.data.rbacUser.userAccesses.find((access: any) => access.id === id).targetName,
    ];
  };
  expect(await names()).toEqual(['Finance', 'Finance']);
  await nora('PUT', `${group}/unit`, { name: 'Finance', parentId: 'unit-commerce' });
  expect(await names()).toEqual(['Corporate/Finance', 'Corporate/Finance']);
});

test('whom a cost centre is shared with reads what a locked month has below it, also once that is deleted', async () => {
  const { id } = await share('unit-commerce', { domainId: 'org-larkfield', unitId: 'unit-commerce' });
  const december = { granularity: 'monthly', timePeriod: { start: '2025-12', end: '2025-12' }, toCurrency: 'USD' };
  const read = async (unitId: string) => {
    const { status, data } = await reader('POST', `${group}/unit/${unitId}/bills`, december, id);
    return status === 200 ? data.dataPlane.bills[0].payment.curr.total : status;
  };
  const before = await read('unit-mobile');
  expect(before).toBeGreaterThan(0);
  for (const unit of ['unit-mobile', 'unit-logistics']) await nora('DELETE', `${group}/unit/${unit}`);
  expect(await read('unit-mobile')).toBe(before);
  expect(await read('unit-logistics')).toBe(403);
});

test('who subscribed to the anomalies of a share goes on hearing of them when it is given anew, or holds more', async () => {
  const staging = 'acc-aws-staging';
  const partOf = (...values: string[]) => ({ dimensions: [{ key: 'service', values }] });
  const { id: first, path } = await share(staging);
  await reader('PUT', '/notification/webhook', { ...channel, name: 'Staging' });
  const { id: webhookId } = (await reader('GET', '/notification/webhook')).data.webhookList.at(-1);
  await reader('POST', `/prov/account/${staging}/bills/anomaly/subscription`, { ...alert, webhookId }, first);
  await nora('DELETE', `${path}/${first}`);
  const { id } = await share(staging, partOf('Amazon EC2'));
  await reader('PUT', '/notification/webhook', { ...channel, name: 'Client' });
  const client = (await reader('GET', '/notification/webhook')).data.webhookList.at(-1).id;
  await reader('POST', `/prov/account/${staging}/bills/anomaly/subscription`, { ...alert, webhookId: client }, id);
  // Whoever gets the client's alerts hears of nothing else.
  const attributes = partOf('Amazon EC2', 'Amazon RDS');
  await nora('PUT', path, { id, targetType: 'account', targetId: staging, attributes });

  const later = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-03-20', TESVO_DEMO_TEAM: 'a long password' });
  await vi.waitFor(async () => {
    const { rows } = await database.query('select channel_id, title from qan.sendings where channel_id = any($1)', [
      [webhookId, client],
    ]);
    const titles = new Map(rows.map(({ channel_id: to, title }) => [to, title]));
    const name = 'Cost anomalies: Larkfield Shop staging · Amazon EC2';
    expect([titles.get(webhookId), titles.get(client)]).toEqual([`${name}, Amazon RDS`, name]);
  }, 15_000);
  await later.stop();
});

test('who is sent the anomalies of one client’s part never gets another’s because that is open while the alert is changed or sent', async () => {
  const accountId = 'acc-azure-office';
  const partOf = (service: string) => ({ dimensions: [{ key: 'service', values: [service] }] });
  const [first, second] = [
    await share(accountId, partOf('Virtual Machines')),
    await share(accountId, partOf('SQL Database')),
  ];
  await reader('PUT', '/notification/webhook', { ...channel, name: 'First client' });
  const { id: webhookId } = (await reader('GET', '/notification/webhook')).data.webhookList.at(-1);
  const subscriptions = `/prov/account/${accountId}/bills/anomaly/subscription`;
  await reader('POST', subscriptions, { ...alert, webhookId }, first.id);
  const [{ id }] = (await reader('GET', subscriptions, undefined, second.id)).data.list;
  const sent = async (grant: string) => {
    await reader('POST', `${subscriptions}/${id}/notify`, {}, grant);
    const sendings = (await engine.control('GET', '/sendings')) as { subject: string; title: string }[];
    return sendings
      .findLast(({ subject }) => subject === id)
      ?.title.split(' · ')
      .slice(1);
  };
  expect(await sent(second.id)).toEqual(['Virtual Machines']);
  await reader('POST', `${subscriptions}/${id}`, { ...alert, title: 'Renamed', webhookId }, second.id);
  expect(await sent(first.id)).toEqual(['Virtual Machines']);
  // Once it isn't shared any more, the alert may be given to another part.
  await nora('DELETE', `${first.path}/${first.id}`);
  await reader('POST', `${subscriptions}/${id}`, { ...alert, webhookId }, second.id);
  expect(await sent(second.id)).toEqual(['SQL Database']);
  await nora('DELETE', `${second.path}/${second.id}`);
});

test('who is sent one part of a shared account never gets another one, or the whole, in its place', async () => {
  const accountId = 'acc-azure-office';
  const partOf = (...values: string[]) => ({ dimensions: [{ key: 'service', values }] });
  const { id: rbacAccessId, path } = await share(accountId, partOf('Virtual Machines'));
  await reader('PUT', '/notification/webhook', { ...channel, name: 'First client' });
  const reports = `/notification/webhook/${(await reader('GET', '/notification/webhook')).data.webhookList.at(-1).id}/nf`;
  const payload = { account: { accountId, groupBy: 'service' }, rbacAccessId, toCurrency: 'USD' };
  await reader('PUT', reports, { type: 'aBillRbac', name: 'Client', spec: '0 9 1 * *', payload });
  const [{ id }] = (await reader('GET', reports)).data.notificationList;
  /** The services in what was to be sent: nobody listens at the channel's address. */
  const send = async (report = `${reports}/${id}`) => {
    const { status } = await reader('POST', `${report}/send`);
    if (status !== 502) return status;
    const sendings = (await engine.control('GET', '/sendings')) as { subject: string; text: string }[];
    const { text } = sendings.findLast(({ subject }) => report.endsWith(subject))!;
    return ['Virtual Machines', 'SQL Database'].filter(name => text.includes(name));
  };
  const isSent = async () => !(await reader('GET', reports)).data.notificationList[0].hasLostShare;

  await share(accountId, partOf('SQL Database'));
  const whole = await share(accountId);
  expect(await send()).toEqual(['Virtual Machines']);
  await nora('DELETE', `${path}/${rbacAccessId}`);
  // Through what holds more, the part alone is sent.
  expect([await send(), await isSent()]).toEqual([['Virtual Machines'], true]);
  // Also once it has another name: the list names the share that holds more.
  const [listed] = (await reader('GET', reports)).data.notificationList;
  expect((await reader('POST', `${reports}/${id}`, { ...listed, name: 'Renamed' })).code).toBe(0);
  expect(await send()).toEqual(['Virtual Machines']);
  // And when it moves to another channel, for which it is made anew.
  await reader('PUT', '/notification/webhook', { ...channel, name: 'First client, new address' });
  const next = `/notification/webhook/${(await reader('GET', '/notification/webhook')).data.webhookList.at(-1).id}/nf`;
  await reader('PUT', next, { ...listed, replaces: id });
  const [moved] = (await reader('GET', next)).data.notificationList;
  expect(await send(`${next}/${moved.id}`)).toEqual(['Virtual Machines']);
  await nora('DELETE', `${path}/${whole.id}`);
  expect([await send(), await isSent()]).toEqual([403, false]);
  expect((await reader('POST', `${reports}/${id}/enable`)).status).toBe(403);
  const again = await share(accountId, partOf('Virtual Machines'));
  expect(await send()).toEqual(['Virtual Machines']);
  expect(await isSent()).toBe(true);
  // Nor where the share itself is changed.
  const changeTo = async (...services: string[]) => {
    const attributes = partOf(...services);
    await nora('PUT', path, { id: again.id, targetType: 'account', targetId: accountId, attributes });
    return send();
  };
  expect(await changeTo('SQL Database')).toBe(403);
  expect(await changeTo('Virtual Machines', 'SQL Database')).toEqual(['Virtual Machines']);
  expect(await changeTo('Virtual Machines')).toEqual(['Virtual Machines']);
  await nora('DELETE', `${path}/${again.id}`);
});

test('a report on one client’s part goes on once that is shared anew, also after the client’s tag value was renamed', async () => {
  const accountId = 'acc-azure-office';
  await nora('POST', '/vt', { key: 'Client', values: ['Alpha'] });
  const { keyId, values } = (await nora('GET', '/vt')).data.list.find((each: any) => each.key === 'Client');
  const partOf = (value: string) => ({ dimensions: [{ key: 'vtag::Client', values: [value] }] });
  const { id: rbacAccessId, path } = await share(accountId, partOf('Alpha'));
  await reader('PUT', '/notification/webhook', { ...channel, name: 'Renamed client' });
  const reports = `/notification/webhook/${(await reader('GET', '/notification/webhook')).data.webhookList.at(-1).id}/nf`;
  const payload = { account: { accountId, groupBy: 'service' }, rbacAccessId, toCurrency: 'USD' };
  await reader('PUT', reports, { type: 'aBillRbac', name: 'Client', spec: '0 9 1 * *', payload });
  const isSent = async () => !(await reader('GET', reports)).data.notificationList[0].hasLostShare;
  await nora('DELETE', `${path}/${rbacAccessId}`);
  expect(await isSent()).toBe(false);
  await nora('POST', `/vt/key/${keyId}/value/${values[0].id}`, { desc: 'Beta' });
  await share(accountId, partOf('Beta'));
  expect(await isSent()).toBe(true);
});

test('who may not call a virtual tag like a colleague’s, which they can’t see, is told why', async () => {
  const create = async (call: Call) => (await call('POST', '/vt', { key: 'Season', values: [] })).error?.message;
  expect(await create(nora)).toBeUndefined();
  expect(await create(nora)).toBe('The tag "Season" exists already');
  expect(await create(ines)).toContain('A colleague has a tag called "Season"');
});

test('values, members and rates that are added at the same moment are all kept', async () => {
  const each = <Answer>(work: (index: number) => Promise<Answer>) =>
    Promise.all(Array.from({ length: 6 }, (_, i) => work(i)));
  await nora('POST', '/vt', { key: 'Freelancer', values: [] });
  const tag = async () => (await nora('GET', '/vt')).data.list.find(({ key }: any) => key === 'Freelancer');
  const { keyId } = await tag();
  await each(index => nora('POST', `/vt/key/${keyId}/value`, { values: [`Person ${index}`] }));
  expect((await tag()).values).toHaveLength(6);

  const { rbacTeamId } = (await nora('POST', '/rbac/teams', { teamName: 'Freelancers' })).data.rbacTeam;
  const people = await each(async index => {
    const userEmail = `person-${index}@larkfield.example`;
    await signedIn(userEmail);
    return (await nora('POST', '/rbac/users', { userEmail })).data.rbacUser.rbacUserId as string;
  });
  await each(index => nora('POST', `/rbac/teams/${rbacTeamId}/members`, { rbacUserIds: [people[index]] }));
  expect((await nora('GET', `/rbac/teams/${rbacTeamId}`)).data.rbacTeam.members).toHaveLength(6);

  const date = '2026-01-01';
  const codes = ['EUR', 'GBP', 'CNY', 'JPY', 'CHF', 'CAD'];
  await each(index =>
    nora('POST', '/exchange/override', { date, rateList: [{ currencyCode: codes[index], rateValue: 2 }] }),
  );
  const { byDate } = (await nora('GET', '/exchange')).data.dataPlane.exchangeSet;
  const { rateList } = byDate.find((month: any) => month.date === date);
  expect(rateList.filter(({ overridden }: any) => overridden)).toHaveLength(6);
});

test('an organisation keeps all of an account when one of its shares ends and others cover a part and the whole', async () => {
  const accountId = 'acc-aws-research';
  const access = '/rbac/users/rcp-nora/access';
  const { sharedAccounts } = (await nora('GET', '/shared/targets')).data.userTargets;
  const { rbacAccessId: first } = sharedAccounts.find((each: any) => each.accountId === accountId);
  const services = (await servicesOf(nora, accountId, first)) as string[];
  const { id } = (await nora('PUT', '/domain', { name: 'Laboratories' })).data.domain;
  const [{ id: rulesetId }] = (await nora('GET', `/domain/${id}/ruleset`)).data.list;
  const rules = `/domain/${id}/ruleset/${rulesetId}`;
  await nora('POST', `${rules}/account/bind`, { accountId, rbacAccessId: first, bind: true });
  for (const attributes of [{ dimensions: [{ key: 'service', values: services.slice(0, 1) }] }, {}]) {
    await ines('POST', access, { targetType: 'account', targetId: accountId, attributes });
  }
  await ines('DELETE', `${access}/${first}`);
  const [{ rbacAccessId }] = (await nora('GET', `${rules}/accounts`)).data.list;
  expect(rbacAccessId).not.toBe(first);
  expect(await servicesOf(nora, accountId, rbacAccessId)).toEqual(services);
});

test('an organisation that divides one part of a shared account never goes on with another one', async () => {
  const accountId = 'acc-aws-research';
  const access = '/rbac/users/rcp-nora/access';
  const sharedNow = async () =>
    (await nora('GET', '/shared/targets')).data.userTargets.sharedAccounts.filter(
      (each: any) => each.accountId === accountId,
    );
  for (const { rbacAccessId } of await sharedNow()) await ines('DELETE', `${access}/${rbacAccessId}`);
  for (const service of ['Amazon EC2', 'Amazon S3']) {
    const attributes = { dimensions: [{ key: 'service', values: [service] }] };
    await ines('POST', access, { targetType: 'account', targetId: accountId, attributes });
  }
  const [{ rbacAccessId }] = await sharedNow();
  const { id } = (await nora('PUT', '/domain', { name: 'Clients' })).data.domain;
  const [{ id: rulesetId }] = (await nora('GET', `/domain/${id}/ruleset`)).data.list;
  const rules = `/domain/${id}/ruleset/${rulesetId}`;
  await nora('POST', `${rules}/account/bind`, { accountId, rbacAccessId, bind: true });
  await ines('DELETE', `${access}/${rbacAccessId}`);
  const { list } = (await nora('GET', `${rules}/accounts`)).data;
  expect(list.map((each: any) => each.rbacAccessId)).toEqual([rbacAccessId]);
});

test('where everybody works on all accounts, nobody is told that somebody sees only a part', async () => {
  const common = await startDemoEngine(postgres, {
    RK_POSTGRES_0_DATABASE_0_PARAMS_0: 'dbname=common',
    RK_CONFIG_0_CONTENT_SHAREDDB_ENABLED: 'true',
  });
  try {
    const ask = (method: string, path: string, body?: object) => common.call(method, `/v1/qan${path}`, body);
    await common.signIn('client@larkfield.example');
    expect((await ask('GET', '/prov/account')).data.accountList).not.toEqual([]);
    await common.signIn('owner@larkfield.example');
    for (const [path, body] of [
      ['/rbac/users', { userEmail: 'client@larkfield.example' }],
      ['/rbac/teams', { teamName: 'Client' }],
    ] as const) {
      expect((await ask('POST', path, body)).error?.message).toBe('Everybody works on all accounts here');
    }
  } finally {
    await common.stop();
  }
});
