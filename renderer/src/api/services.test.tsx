/*
 * Runs the services against a fake engine, checking both the requests they send and the shape in
 * which they hand answers on. What `fakeEngine` is given decides how later service calls are
 * answered, so a test that needs a second answer calls it again before reading anew. The requests
 * and files that it records are compared with literal paths, headers and bodies. Other tests leave
 * fields out of an answer and expect the service to fill them. Merging filters and naming a
 * group-by are checked directly, without a request.
 */
import { beforeEach, expect, test } from 'vitest';
import { i18n } from '../config/i18n.ts';
import { AccountService } from './AccountService.ts';
import { AllocationService } from './AllocationService.ts';
import { ALL_ACCOUNTS } from './allAccountsQuery.ts';
import { BillsService } from './BillsService.ts';
import { BudgetService } from './BudgetService.ts';
import { fakeEngine, success } from './fakeEngine.ts';
import { groupLabel } from './groupLabel.ts';
import { JobService } from './JobService.ts';
import { mergeIncludesWithGroup } from './mergeIncludesWithGroup.ts';
import { NotificationService } from './NotificationService.ts';
import { ResourceService } from './ResourceService.ts';
import { SharingService } from './SharingService.ts';

// Labels are compared as English text and the last test switches to Chinese. The promise is
// returned, so that a test starts only once the language is set.
beforeEach(() => i18n.changeLanguage('en'));

/**
 * Callers add their own `groupBy`. `includes` stays outside the `as const`, which would make its
 * array readonly; it is empty, so a dimension found in a request later was put there by the
 * service.
 */
const query = {
  ...({ granularity: 'monthly', timePeriod: { start: '2024-01', end: '2024-01' }, toCurrency: '' } as const),
  includes: { dimensions: [] },
};

test('paths are the ones that the engine routes by', async () => {
  const engine = fakeEngine();
  const month = '2024-01';
  const bucket = { rulesetId: 'r', granularity: 'monthly', timestamp: month, toCurrency: '' };
  const rows = { ...bucket, accountId: 'a', mountPointId: '' };
  // An empty unit id still leaves its place in the path, hence `unit//tree`. The grant shows
  // nowhere in the path and is looked for among the headers at the end.
  await BillsService.getUnitTree('d', '', 'grant');
  await BillsService.listUBillAccountGroupRows('d', '', rows);
  await BillsService.copyRulesetMonthlyMapping('d', 'r', month, '2024-02');
  await BillsService.listAnomalySummaries();
  await BillsService.listAnomalySummaries(month, { readOnly: true });
  // A month that isn't given is still sent, as `month=`, whereas the anomaly summary above drops
  // its own.
  await AllocationService.listAccounts('d', 'r');
  // The empty access id stays in the query next to the account id; the call below, without an
  // account, sends neither.
  await AllocationService.coverage('d', 'r', 2024, { accountId: 'a', rbacAccessId: '' }, true);
  await AllocationService.coverage('d', 'r', 2024);
  await JobService.latestSyncAccount();
  // The empty first argument is dropped, so that only `jobType` reaches the query.
  await JobService.latestSyncAccount('', 'SyncBills');
  await AccountService.lockBill('a', month);
  expect(engine.calls()).toEqual([
    'GET /v1/qan/domain/d/unit//tree',
    'POST /v1/qan/domain/d/bill/rows',
    'POST /v1/qan/domain/d/ruleset/r/mapping/copy?from=2024-01&to=2024-02',
    'GET /v1/qan/anomaly/summary',
    'GET /v1/qan/anomaly/summary?month=2024-01&readOnly=true',
    'GET /v1/qan/domain/d/ruleset/r/accounts?month=',
    'GET /v1/qan/domain/d/ruleset/r/months/coverage?year=2024&accountId=a&rbacAccessId=&includeAccounts=true',
    'GET /v1/qan/domain/d/ruleset/r/months/coverage?year=2024',
    'GET /v1/qan/job/latest-sync',
    'GET /v1/qan/job/latest-sync?jobType=SyncBills',
    'POST /v1/qan/prov/account/a/bill/lock?month=2024-01',
  ]);
  // Requests without the header are filtered out, so this also proves that just one of the eleven
  // calls sent it. The empty access id of the coverage call produced no header.
  expect(engine.requests.map(({ headers }) => headers?.['X-Rbac-Access-ID']).filter(Boolean)).toEqual(['grant']);
});

test('sharing works in a read-only workspace, writes to bills don’t', async () => {
  const engine = fakeEngine();
  await SharingService.deleteRbacTeam('t');
  await SharingService.removeRbacUserFromTeams('u', ['t']);
  await AccountService.lockAccount('a');
  // Both sharing calls change data yet go out with `mutation: false`, while locking an account
  // carries true. The flag therefore can't be derived from whether a call writes.
  expect(engine.requests.map(({ mutation, body }) => ({ mutation, body }))).toEqual([
    { mutation: false, body: undefined },
    { mutation: false, body: { rbacUserId: 'u', teamIds: ['t'] } },
    { mutation: true, body: undefined },
  ]);
});

test('costs without a virtual tag read "Unassigned", and drilling in sends what the engine knows', async () => {
  // Builds a new object for each group, so that a name set on one can't turn up on another.
  const groupKey = () => ({ key: 'N/A', desc: '' });
  // One fake serves both shapes, chosen by the path's ending. The second bill has `groups: null`,
  // which naming the groups must survive.
  const engine = fakeEngine(({ path }) =>
    path.endsWith('/bills')
      ? success({
          dataPlane: {
            bills: [
              { groups: [{ groupKey: groupKey() }], vIzoze: [{ groups: [{ groupKey: groupKey() }] }] },
              { groups: null },
            ],
          },
        })
      : success({
          usageList: [{ byGroup: [{ groupKey: groupKey() }] }],
          detailPage: { rows: [{ groupKey: groupKey() }] },
        }),
  );
  const bills = async (groupBy: string) =>
    (await BillsService.listABills('a', { ...query, groupBy })).data?.dataPlane?.bills?.[0]?.groups?.[0]?.groupKey;
  // The engine's answer is the same both times; the `groupBy` of the request alone decides whether
  // "N/A" gets a name.
  expect([await bills('vtag::Product'), await bills('service')]).toEqual([
    { key: 'N/A', desc: '', name: 'Unassigned' },
    { key: 'N/A', desc: '' },
  ]);

  // Across all accounts the groups also sit one level deeper, under `vIzoze`, and must be named
  // there, too.
  const all = await BillsService.listPBills({ ...ALL_ACCOUNTS, ...query, filters: [], groupBy: 'vtag::Product' });
  expect(all.data?.dataPlane?.bills?.[0]?.vIzoze?.[0]?.groups?.[0]?.groupKey.name).toBe('Unassigned');

  const { data } = await BillsService.listUsageV2('a', { ...query, groupBy: 'vtag::Product' });
  expect([data?.usageList?.[0]?.byGroup?.[0], data?.detailPage?.rows?.[0]]).toMatchObject([
    { groupKey: { name: 'Unassigned' } },
    { groupKey: { name: 'Unassigned' } },
  ]);
  // The last request was made with no dimensions, yet it carries the virtual tag with empty
  // values: the service adds that entry itself.
  const activated = [{ key: 'vtag::Product', values: [] }];
  expect(engine.requests.at(-1)!.body).toMatchObject({ includes: { dimensions: activated } });
  // Here the caller brings the entry along. `toMatchObject` compares the length of arrays, so
  // adding it a second time would fail.
  await BillsService.listUsageV2('a', { ...query, includes: { dimensions: activated }, groupBy: 'vtag::Product' });
  expect(engine.requests.at(-1)!.body).toMatchObject({ includes: { dimensions: activated } });

  const region = { key: 'region', values: ['A'] };
  const tag = { key: 'team', values: ['web'] };
  // Drilling into a virtual tag gives two entries of one key: first the one with empty values,
  // then the one holding the chosen group. The tag filter stays as it was.
  expect(mergeIncludesWithGroup([region], tag, 'vtag::Product', 'N/A')).toEqual({
    dimensions: [region, ...activated, { key: 'vtag::Product', values: ['N/A'] }],
    tag,
  });
  // A real tag goes into `tag` without its prefix and replaces the filter on "team", since there
  // is room for one tag only. The empty group is kept as a value.
  expect(mergeIncludesWithGroup([region], tag, 'tag::env', '')).toEqual({
    dimensions: [region],
    tag: { key: 'env', values: [''] },
  });
  // What has no service is a group as well, the whole bill is none.
  const keyless = { key: 'service', values: [''] };
  expect(mergeIncludesWithGroup([region], null, 'service', '')).toEqual({ dimensions: [region, keyless] });
  // `undefined` means that no group was chosen and adds nothing, unlike "" above, which is a group
  // of its own.
  expect(mergeIncludesWithGroup([region], tag, 'service', undefined)).toEqual({ dimensions: [region], tag });
  expect(mergeIncludesWithGroup([region], tag, 'tag::env', undefined)).toEqual({ dimensions: [region], tag });
  expect(mergeIncludesWithGroup([region], tag, 'total', '')).toEqual({ dimensions: [region], tag });
});

test('amounts that arrive as texts are numbers, and texts stay what they are', async () => {
  const amount = { total: '12.50', onDemand: '10', subscription: 2.5, overridden: false };
  // Has a field name in common with the amounts and looks like a number, but is no amount:
  // converting by name or by looks alone would spoil it.
  const ext = { subscription: '71840233' };
  const group = { groupKey: { key: '2024', desc: '' }, payment: { curr: amount, prev: null } };
  fakeEngine(() => success({ dataPlane: { bills: [{ timestamp: '2024-01', groups: [group], ext }] } }));
  const { data } = await BillsService.listABills('a', { ...query, groupBy: 'total' });
  // Just the two texts change, "12.50" to 12.5 and "10" to 10; the number 2.5 and the boolean pass
  // through.
  const read = { ...amount, total: 12.5, onDemand: 10 };
  expect(data?.dataPlane?.bills?.[0]).toEqual({
    timestamp: '2024-01',
    groups: [{ ...group, payment: { curr: read, prev: null } }],
    ext,
  });
});

test('a month whose number of anomalies is left out had none', async () => {
  fakeEngine(() => success({ list: [{ accountId: 'a', month: '2024-01' }] }));
  const { data } = await BillsService.listAnomalySummaries('2024-01');
  expect(data?.list).toEqual([{ accountId: 'a', month: '2024-01', count: 0 }]);
});

test('a product of which nothing runs or costs still counts among the others', async () => {
  fakeEngine(() => success({ summary: [{ category: 'nat', count: 2 }], distribution: { region: [{ label: 'eu' }] } }));
  const { data } = await ResourceService.getResourceSummary();
  expect(data?.summary).toEqual([{ category: 'nat', count: 2, activeCount: 0, cost: 0, costPrev: 0 }]);
  // The same fake answer serves this second service, which reads `distribution`; the label without
  // a value gets 0.
  expect((await ResourceService.getNatStats()).data?.distribution).toEqual({ region: [{ label: 'eu', value: 0 }] });
});

test('a list that an engine leaves out is empty, not unknown', async () => {
  const scope = { paginator: { page: 1, pageSize: 10 } };
  const bucket = { rulesetId: 'r', granularity: 'daily', timestamp: '2024-01-01', toCurrency: '' };
  const ofAccount = { accountId: 'a', groupKey: '', iterateAll: true, scope };
  // A function, so that the same two reads can be repeated after the fake engine has been
  // replaced.
  const read = () =>
    Promise.all([
      BillsService.listABills('a', { ...query, groupBy: 'total' }),
      BillsService.listUBillRBillSummary('d', 'u', { ...bucket, ...ofAccount }),
    ]);
  fakeEngine(() => success({ dataPlane: {} }));
  const [bills, resources] = await read();
  expect([bills.data?.dataPlane?.bills, resources.data?.summaries, resources.data?.total]).toEqual([[], [], 0]);
  fakeEngine(() => success(null));
  // Only lists missing from existing data are filled in. Data that is null as a whole stays null.
  expect((await read()).map(({ data }) => data)).toEqual([null, null]);
});

test('the budget of a whole organisation is one, also where an engine leaves out the empty id of its cost centre', async () => {
  fakeEngine(() => success({ budget: { id: 'b', targetType: 'unit' } }));
  const { data } = await BudgetService.getBudget('b');
  expect(data?.budget).toMatchObject({ targetId: '', rbacAccessId: '', currentPeriodSpending: 0 });
});

test('an engine that leaves out what is off has no mail server', async () => {
  fakeEngine(() => success({ smtp: { host: '' } }));
  expect((await NotificationService.getSmtpDefault()).data?.smtp?.enabled).toBe(false);
});

test('a new account must be named by the engine', async () => {
  const request = { name: 'Shop', type: 'AWS', desc: '', location: '', defaultGroupBy: '', credential: {}, ext: {} };
  fakeEngine(() => success({ account: { id: 'a1' } }));
  expect((await AccountService.createProvAccount(request)).data?.account?.id).toBe('a1');
  // An id of blanks counts as missing, so the promise rejects although the envelope reports
  // success.
  fakeEngine(() => success({ account: { id: '  ' } }));
  await expect(AccountService.createProvAccount(request)).rejects.toThrow('no account was returned');
});

test('providers come in our order with the fields that they need', async () => {
  const [key, secret] = [{ name: 'key' }, { name: 'secret' }];
  const defList = [
    { name: 'AWS', credFields: [key], credField: [secret] },
    { name: 'Custom' },
    { name: 'New' },
    { name: 'Azure', credFields: [], credField: [secret] },
    { name: 'CustomCloud' },
    { name: 'Newer' },
  ];
  fakeEngine(() => success({ defList }));
  const answer = await AccountService.listProvTypes();
  // AWS has both fields and `credFields` wins, giving "key"; for Azure it is empty, so `credField`
  // supplies "secret". Unknown names keep the engine's order between the known providers and the
  // two custom ones.
  expect(answer.data?.defList.map(({ name, credFields }) => [name, ...credFields.map(field => field.name)])).toEqual([
    ['Azure', 'secret'],
    ['AWS', 'key'],
    ['New'],
    ['Newer'],
    ['Custom'],
    ['CustomCloud'],
  ]);
  // A successful envelope with null data must still give a list.
  fakeEngine(() => ({ data: { code: 0, data: null } }));
  expect((await AccountService.listProvTypes()).data?.defList).toEqual([]);
});

test('a download names only what was chosen', async () => {
  const engine = fakeEngine();
  await BillsService.downloadAccountBillExcel('a', '2024-01', 'CNY');
  // `userShareOnly: false` leaves no trace in the expected body.
  await BillsService.downloadAllAccountsBillExcel('2024-01', 'CNY', { userShareOnly: false });
  // With a grant the request goes to the shared path: the domain id isn't sent, and the header
  // carries the grant instead.
  await BillsService.downloadDomainBillExcel('d', '2024-01', 'r', 'CNY', 'grant');
  await BillsService.downloadRulesetYaml('d', 'r', 'grant');
  const account = '/v1/qan/prov/account/a/bill/excel?month=2024-01&currency=CNY';
  const title = (key: string) => i18n.t(`bills:download.${key}`);
  expect(engine.files).toEqual([
    { method: 'GET', path: account, dialogTitle: title('saveAccount'), defaultFilename: 'account-bill-2024-01.xlsx' },
    {
      method: 'POST',
      path: '/v1/qan/prov/bill/excel',
      body: { month: '2024-01', toCurrency: 'CNY' },
      dialogTitle: title('saveAllAccounts'),
      defaultFilename: 'all-accounts-bill-2024-01.xlsx',
    },
    {
      method: 'POST',
      path: '/v1/qan/shared/bill/excel',
      headers: { 'X-Rbac-Access-ID': 'grant' },
      body: { month: '2024-01', rulesetId: 'r', toCurrency: 'CNY' },
      dialogTitle: title('saveDomainBill'),
      defaultFilename: 'domain-bill-2024-01.xlsx',
    },
    {
      method: 'GET',
      path: '/v1/qan/domain/d/ruleset/r/download',
      headers: { 'X-Rbac-Access-ID': 'grant' },
      dialogTitle: title('saveRuleset'),
      defaultFilename: 'ruleset-r.yaml',
    },
  ]);
});

test('a group-by is named in the reader’s language', async () => {
  // Only the first prefix is cut off, so "vtag::a::b" keeps its inner "::". An unknown dimension
  // is shown by its key.
  expect(['service', 'tag::team', 'vtag::a::b', 'no_such_dimension'].map(groupLabel)).toEqual([
    'Service',
    'team',
    'a::b',
    'no_such_dimension',
  ]);
  await i18n.changeLanguage('zh');
  expect(groupLabel('service')).toBe(i18n.t('bills:group.service'));
  // Without this, the line above would also pass if Chinese fell back to the English text.
  expect(groupLabel('service')).not.toBe('Service');
});
