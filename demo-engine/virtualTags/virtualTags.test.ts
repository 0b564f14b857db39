import pg from 'pg';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Dimension } from '#common/billRecords.ts';
import { startDemoEngine, type TestEngine } from '../testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from '../testing/startPostgres.ts';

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

const accountId = 'acc-aws-shop';
const keyId = 'vt-product';

async function call(path: string, body: object) {
  const answer = await engine.call('POST', `/v1/qan/${path}`, body);
  if (answer.code !== 0) throw new Error(answer.error?.message);
  return answer.data;
}

type Group = { groupId: string; accountId: string; valId: string; status: string; mrns: string[] };
type Unit = { mrn: string; dimList: Dimension[]; vTagList: { keyId: string; valueId: string }[] };

const groups = async (of = accountId): Promise<Group[]> =>
  (await call('vt/mapping/groups', { keyId, accountId: of })).list;
const units = (more: object = {}): Promise<{ list: Unit[]; total: number }> =>
  call('vt/resource/raw', { accountId, keyId, scope: { paginator: { page: 1, pageSize: 5000 } }, ...more });
const assigned = async (): Promise<number> => (await call('vt/coverage', { accountId, keyId })).coverage.assigned;
const valueOf = ({ vTagList }: Unit) => vTagList.find(tag => tag.keyId === keyId)?.valueId;

test('a value shows at once and reaches the bills when all months are rewritten', async () => {
  const before = await assigned();
  const free = await units({ excludeTaggedKeyId: keyId });
  expect(free.total).toBeGreaterThan(5);
  const moved = (await groups()).find(({ valId }) => valId === 'vt-product-3')!.mrns[0]!;
  const mrns = [...free.list.map(({ mrn }) => mrn), moved];
  const body = { id: '', name: 'Wholesale', keyId, valId: 'vt-product-6', accountId, mrns };
  // The account goes by dimension, whatever another client may still show.
  await expect(call('vt/mapping/groups/update', { ...body, byDimList: false })).rejects.toThrow('method');
  const { groupId } = await call('vt/mapping/groups/update', { ...body, overrideExisting: true, byDimList: true });

  const { list } = await units();
  expect(list.filter(unit => valueOf(unit) === 'vt-product-6').map(({ mrn }) => mrn)).toHaveLength(mrns.length);
  const saved = (await groups()).find(group => group.groupId === groupId)!;
  expect(saved).toMatchObject({ status: 'Updating', totalCount: 14 });
  // One value for each unit.
  expect((await groups()).filter(group => group.mrns.includes(moved))).toHaveLength(1);
  expect(await assigned()).toBe(before);

  await expect
    .poll(async () => (await groups()).find(group => group.groupId === groupId)?.status, { timeout: 15_000 })
    .toBe('Applied');
  const after = await assigned();
  expect(after).toBeGreaterThan(before);

  expect((await engine.call('DELETE', `/v1/qan/vt/mapping/groups/${groupId}`)).code).toBe(0);
  expect(await assigned()).toBeLessThan(after);
}, 30_000);

test('what gets a value goes to the cost centre that bears all else with it, if there is one', async () => {
  const { keyId: added } = await call('vt', { key: 'Production', values: ['Film', 'Series'] });
  const values: { id: string; value: string }[] = (await engine.call('GET', `/v1/qan/vt/key/${added}`)).data.values;
  const { domain } = (await engine.call('PUT', '/v1/qan/domain', { name: 'Studio', desc: '' })).data;
  const org = `domain/${domain.id}`;
  for (const name of ['One', 'Two']) await engine.call('PUT', `/v1/qan/${org}/unit`, { name, desc: '' });
  const centres: { id: string; name: string }[] = (await engine.call('GET', `/v1/qan/${org}/unit`)).data.list;
  const [one, two] = ['/One', '/Two'].map(path => centres.find(({ name }) => name === path)!.id);
  const ruleset = `${org}/ruleset/${(await engine.call('GET', `/v1/qan/${org}/ruleset`)).data.list[0].id}`;
  const account = { accountId, rbacAccessId: '', month: '' };
  await call(`${ruleset}/account/bind`, { ...account, bind: true });
  await call(`${ruleset}/account/mode`, { ...account, mode: 'vtag', key: 'Production' });

  const { list } = await units({ keyId: added });
  const groupIds = new Map<string, string>();
  const give = async (name: string, from: number, to: number) => {
    const valId = values.find(({ value }) => value === name)!.id;
    const mrns = list.slice(from, to).map(({ mrn }) => mrn);
    const given = { id: groupIds.get(name) ?? '', name, keyId: added, valId, accountId, mrns, byDimList: true };
    groupIds.set(name, (await call('vt/mapping/groups/update', given)).groupId);
  };
  type Row = { dimListId: string; dimList: Dimension[]; unitMappingList: { unitId: string }[] };
  const rowsOf = async (name: string): Promise<Row[]> => {
    const rows = await call(`${ruleset}/combos`, { ...account, scope: { paginator: { page: 1, pageSize: 1000 } } });
    return rows.list.filter(({ dimList }: Row) => dimList[0]!.groupKey.key === name);
  };
  const bearers = async (name: string) =>
    (await rowsOf(name)).map(({ unitMappingList: [share] }) => share?.unitId ?? '');
  const set = (rows: readonly Row[], unitId: string | undefined) => {
    const dimListIds = rows.map(({ dimListId }) => dimListId);
    return call(`${ruleset}/combos/set`, { ...account, dimListIds, units: [{ unitId, coverage: 1 }] });
  };

  await give('Film', 0, 2);
  await give('Series', 10, 12);
  await expect.poll(() => rowsOf('Series'), { timeout: 15_000 }).toHaveLength(2);
  await set(await rowsOf('Film'), one);
  await set((await rowsOf('Series')).slice(0, 1), one);
  await set((await rowsOf('Series')).slice(1), two);
  const lock = (isLocked: boolean) => call(`${ruleset}/months/lock`, { month: '2026-01', lock: isLocked });
  await lock(true);
  const known = (await rowsOf('Film')).map(({ dimListId }) => dimListId);
  await give('Film', 0, 4);
  await give('Series', 10, 13);
  await expect.poll(() => rowsOf('Series'), { timeout: 15_000 }).toHaveLength(3);
  expect(await bearers('Film')).toEqual([one, one, one, one]);
  // Nobody can tell whose that is.
  expect(new Set(await bearers('Series'))).toEqual(new Set(['', one, two]));

  // A month that was locked meanwhile knows nothing of it, and follows where it is given later.
  const later = (await rowsOf('Film')).filter(({ dimListId }) => !known.includes(dimListId));
  await set(later, two);
  await lock(false);
  const { list: months } = (await engine.call('GET', `/v1/qan/${ruleset}/months`)).data;
  expect(months).toEqual([expect.objectContaining({ month: '2026-01', custom: false })]);

  await set(await rowsOf('N/A'), two);
  await engine.call('DELETE', `/v1/qan/vt/key/${added}/value/${values.find(({ value }) => value === 'Series')!.id}`);
  expect(new Set(await bearers('N/A'))).toEqual(new Set([two]));
}, 60_000);

test('what loses a value since that is deleted gets the one that a condition has for it, also in the bills', async () => {
  const account = { keyId, accountId: 'acc-gcp-data' };
  const assignedThere = async () => (await call('vt/coverage', account)).coverage.assigned;
  const before = await assignedThere();
  const condition = (await groups(account.accountId)).find(({ mrns }) => mrns.length === 0)!;
  const found = (await units(account)).list.filter(unit => valueOf(unit) === condition.valId);
  const path = `/v1/qan/vt/key/${keyId}`;
  await engine.call('POST', `${path}/value`, { values: ['Trial'] });
  const valId = (await engine.call('GET', path)).data.values.at(-1).id;
  const given = { ...account, id: '', name: 'Trial', valId, mrns: found.map(({ mrn }) => mrn) };
  const { groupId } = await call('vt/mapping/groups/update', { ...given, overrideExisting: true, byDimList: true });
  const statusOf = async () => (await groups(account.accountId)).find(group => group.groupId === groupId)?.status;
  await expect.poll(statusOf, { timeout: 15_000 }).toBe('Applied');
  await engine.call('DELETE', `${path}/value/${valId}`);
  expect(await assignedThere()).toBe(before);
}, 30_000);

test('what a condition finds and what is listed without a value is everything', async () => {
  const account = { keyId, accountId: 'acc-gcp-data' };
  const condition = (await groups(account.accountId)).at(-1);
  expect(condition!.mrns).toEqual([]);
  // Combinations of which the condition finds only a part are listed, too.
  const free = await units({ ...account, excludeTaggedKeyId: keyId });
  const left = async () => {
    const { assigned, total } = (await call('vt/coverage', account)).coverage;
    return total - assigned;
  };
  const before = await left();
  const given = { ...account, id: '', name: 'Rest', valId: 'vt-product-6', mrns: free.list.map(({ mrn }) => mrn) };
  await call('vt/mapping/groups/update', { ...given, overrideExisting: true, byDimList: true });
  await call('vt/mapping/groups/materialize', { groupId: condition!.groupId });
  const found = (await groups(account.accountId)).find(({ groupId }) => groupId === condition!.groupId);
  expect(found!.mrns.length).toBeGreaterThan(0);
  // Until the bills are rewritten, the old values stand in them.
  expect(await left()).toBe(before);
  await expect.poll(left, { timeout: 15_000 }).toBe(0);
}, 30_000);

test('a refund that has no value does not hide smaller costs that have none either', async () => {
  const { keyId: added } = await call('vt', { key: 'Service owner', values: ['Everyone'] });
  const [{ id: valId }] = (await engine.call('GET', `/v1/qan/vt/key/${added}`)).data.values;
  const { list } = await units();
  const has = (name: string) => (unit: Unit) => unit.dimList.some(dim => dim.groupKey.key === name);
  const [refunds, small] = [list.filter(has('Refund')), list.filter(has('AWS KMS'))];
  expect(refunds).toHaveLength(1);
  const mrns = list.filter(unit => !refunds.includes(unit) && !small.includes(unit)).map(({ mrn }) => mrn);
  await call('vt/mapping/groups/update', { name: '', keyId: added, valId, accountId, mrns, byDimList: true });
  const left = async () => {
    const { assigned, total } = (await call('vt/coverage', { keyId: added, accountId, start: '2026-03' })).coverage;
    return total - assigned;
  };
  await expect.poll(left, { timeout: 15_000 }).toBeLessThan(600);
  expect(await left()).toBeGreaterThan(0);
}, 30_000);

test('values of a new key can be changed at once, although PostgreSQL knows none of its rows yet', async () => {
  const { keyId: added } = await call('vt', { key: 'Customer', values: ['Everyone'] });
  const [{ id: valId }] = (await engine.call('GET', `/v1/qan/vt/key/${added}`)).data.values;
  // As it does by itself every minute.
  const client = new pg.Client({ ...postgres, host: '127.0.0.1', database: 'qan_demo' });
  await client.connect();
  await client.query('analyze');
  await client.end();

  const mrns = (await units()).list.map(({ mrn }) => mrn);
  const given = { name: 'Customer', keyId: added, valId, accountId, byDimList: true };
  const { groupId: id } = await call('vt/mapping/groups/update', { ...given, id: '', mrns });
  const start = performance.now();
  await call('vt/mapping/groups/update', { ...given, id, mrns: mrns.slice(20) });
  expect(performance.now() - start).toBeLessThan(4000);
}, 30_000);

test('names from outside pick a column and are never SQL', async () => {
  await expect(units({ sortBy: "'; drop table items; --" })).rejects.toThrow('Unknown column');
  await expect(units({ sortBy: 'constructor' })).rejects.toThrow('Unknown column');
});

test('what goes by a tag follows its names, and ends with it', async () => {
  const dimensions = [{ key: 'vtag::环境', values: ['生产'] }];
  const period = { startDate: '2000-01-01', endDate: '2099-12-31', amount: 1, currency: 'USD' };
  const target = { targetId: accountId, targetType: 'account', attributes: { dimensions } };
  const { budget } = await call('budgets', { name: 'Live', ...target, budgetPeriods: [period] });
  const rules = `budgets/${budget.id}/alert-rules`;
  await call(rules, { thresholdPercentage: 50, webhookId: 'channel-costs', webhookType: 'Slack', isEnabled: true });
  const toldOf = async () =>
    JSON.parse((await engine.call('GET', `/v1/qan/${rules}`)).data.alertRules[0].alertedPeriod).at(-1);
  const report = {
    name: 'Stages',
    type: 'aBill',
    spec: '0 9 * * *',
    payload: { account: { accountId, groupBy: 'vtag::环境' } },
  };
  await engine.call('PUT', '/v1/qan/notification/webhook/channel-costs/nf', report);
  const reported = async () =>
    (await engine.call('GET', '/v1/qan/notification/webhook/channel-costs/nf')).data.notificationList.at(-1).payload
      .account.groupBy;
  const tagged = (values: string[]) => ({
    dataSource: { accountId, groupBy: 'vtag::环境', filterDimensions: [{ key: 'vtag::环境', values }] },
  });
  const untagged = { accountId, filterDimensions: [] };
  // It was filtered when it showed one account.
  const ofAll = { type: 'pBills', filterDimensions: [{ key: 'vtag::环境', values: ['生产'] }] };
  const panels = JSON.stringify([
    tagged(['生产']),
    tagged(['生产', '测试']),
    { dataSource: untagged },
    { dataSource: ofAll },
  ]);
  const { dashboardSum } = await call('dashboards', { dashboard: { name: 'Live', desc: '', panels } });
  const sources = async () => {
    const { dashboard } = (await engine.call('GET', `/v1/qan/dashboards/${dashboardSum.id}`)).data;
    return JSON.parse(dashboard.panels).map(({ dataSource }: { dataSource: object }) => dataSource);
  };
  const budgets = async () =>
    (await engine.call('GET', '/v1/qan/budgets')).data.budgets.filter(({ name }: { name: string }) => name === 'Live');
  const anomalies = { groupBy: 'service', groupKey: 'All Groups(service)', includes: { dimensions } };
  const params = { minIncreaseThreshold: 777 };
  await call(`prov/account/${accountId}/bill/anomaly/params/ondemand`, { ...anomalies, params });
  expect(await budgets()).toHaveLength(1);
  await call('vt/key/vt-environment', { desc: 'Stage' });
  await call('vt/key/vt-environment/value/vt-environment-1', { desc: 'Production' });
  expect((await budgets())[0].attributes.dimensions).toEqual([{ key: 'vtag::Stage', values: ['Production'] }]);
  const judged = await call(`prov/account/${accountId}/bills/anomaly`, {
    ...anomalies,
    granularity: 'daily',
    timePeriod: { start: '2026-03-17', end: '2026-03-17' },
    includes: { dimensions: [{ key: 'vtag::Stage', values: ['Production'] }] },
  });
  expect(judged.dataPlane.summary.onDemand.algoParams).toMatchObject(params);
  // Else the alert that was sent would be sent again.
  expect(await toldOf()).toEqual((await budgets())[0].attributes);
  const source = (values: string[]) => ({
    accountId,
    groupBy: 'vtag::Stage',
    filterDimensions: [{ key: 'vtag::Stage', values }],
  });
  expect((await sources()).slice(0, 3)).toEqual([source(['Production']), source(['Production', '测试']), untagged]);

  const combos = { accountId: 'acc-ali-china', rbacAccessId: '', month: '', unitId: 'unassigned' };
  const free = async () =>
    (await call('domain/org-larkfield/ruleset/rules-org-larkfield/combos', combos)).unassigned as number;
  const unallocated = await free();
  await call('vt/key/vt-business/value/vt-business-1', { desc: 'Commerce' });
  expect(await free()).toBe(unallocated);

  // One that is called the same later bears nothing of what was decided about the first.
  const business = { keyId: 'vt-business', accountId: combos.accountId };
  const { mrns } = (await call('vt/mapping/groups', { ...business, valId: 'vt-business-1' })).list[0];
  await engine.call('DELETE', '/v1/qan/vt/key/vt-business/value/vt-business-1');
  await call('vt/key/vt-business/value', { values: ['Commerce'] });
  const { id: valId } = (await engine.call('GET', '/v1/qan/vt/key/vt-business')).data.values.at(-1);
  await call('vt/mapping/groups/update', { ...business, id: '', name: 'Commerce', valId, mrns, byDimList: true });
  const rows = async () => {
    const scope = { paginator: { page: 1, pageSize: 1000 } };
    const { list } = await call('domain/org-larkfield/ruleset/rules-org-larkfield/combos', {
      ...combos,
      unitId: '',
      scope,
    });
    return list.filter(({ dimList }: { dimList: Dimension[] }) => dimList[0]!.groupKey.key === 'Commerce');
  };
  await expect.poll(rows, { timeout: 15_000 }).not.toEqual([]);
  for (const { unitMappingList } of await rows()) expect(unitMappingList).toEqual([]);

  await engine.call('DELETE', '/v1/qan/vt/key/vt-environment/value/vt-environment-1');
  expect(await budgets()).toEqual([]);
  // What has another value left stays.
  expect(await sources()).toEqual([source(['测试']), untagged, { ...ofAll, filterDimensions: [] }]);
  expect(await reported()).toBe('vtag::Stage');
  await engine.call('DELETE', '/v1/qan/vt/key/vt-environment');
  // It would call everything unassigned.
  expect(await reported()).toBe('service');
}, 30_000);

test("a budget's alert isn't sent again because a value without costs leaves its filter", async () => {
  await call(`vt/key/${keyId}/value`, { values: ['Merged'] });
  const merged = (await engine.call('GET', `/v1/qan/vt/key/${keyId}`)).data.values.at(-1);
  const dimensions = [{ key: 'vtag::Product', values: ['Online shop', 'Merged'] }];
  const period = { startDate: '2000-01-01', endDate: '2099-12-31', amount: 1, currency: 'USD' };
  const target = { targetId: accountId, targetType: 'account', attributes: { dimensions } };
  const { budget } = await call('budgets', { name: 'Shops', ...target, budgetPeriods: [period] });
  const rules = `budgets/${budget.id}/alert-rules`;
  await call(rules, { thresholdPercentage: 50, webhookId: 'channel-costs', webhookType: 'Slack', isEnabled: true });
  await engine.call('DELETE', `/v1/qan/vt/key/${keyId}/value/${merged.id}`);
  const read = async (path: string) => (await engine.call('GET', `/v1/qan/${path}`)).data;
  const told = async () => (await read(rules)).alertRules[0].alertedPeriod;
  const before = await told();
  const { attributes, budgetPeriods } = (await read(`budgets/${budget.id}`)).budget;
  expect(attributes.dimensions[0].values).toEqual(['Online shop']);
  // Saving it checks it anew.
  await engine.call('PUT', `/v1/qan/budgets/${budget.id}`, { name: 'Shops', ...target, attributes, budgetPeriods });
  expect(await told()).toBe(before);
});

test('an amount entered in a bill that a value filters still holds when the value is renamed', async () => {
  const account = `prov/account/${accountId}`;
  const february = { start: '2026-02', end: '2026-02' };
  const costOf = async (groupBy: string, values: string[]) => {
    const includes = { dimensions: [{ key: 'vtag::Product', values }] };
    const body = { granularity: 'monthly', groupBy, timePeriod: february, includes, toCurrency: '' };
    return (await call(`${account}/bills`, body)).dataPlane.bills[0];
  };
  const [{ groupKey }] = (await costOf('service', ['Online shop'])).groups;
  const enter = (timestamp: string, payment: number, dimensions: object[]) =>
    call(`${account}/bill/override`, {
      timestamp,
      groupBy: 'service',
      overrides: [{ groupKey: groupKey.key, payment, includes: { dimensions }, disabled: false }],
    });
  await enter('2026-02', 5, [{ key: 'vtag::Product', values: ['Online shop'] }]);
  const entered = (await costOf('total', ['Online shop'])).payment.curr.total;
  await call(`vt/key/${keyId}/value/vt-product-1`, { desc: 'Shops' });
  // Any other change has the account's amounts worked out anew.
  await enter('2026-01', 7, []);
  expect((await costOf('total', ['Shops'])).payment.curr.total).toBe(entered);
  const dimensions = [{ key: 'vtag::Product', values: ['Shops'] }];
  const list = await call(`${account}/bill/override/list`, {
    month: '2026-02',
    groupBy: 'service',
    includes: { dimensions },
  });
  expect(list.override.elsewhere).toEqual([]);

  for (const [month, includes] of [
    ['2026-01', []],
    ['2026-02', dimensions],
  ] as const) {
    const overrides = [{ groupKey: groupKey.key, payment: 0, includes: { dimensions: includes }, disabled: true }];
    await call(`${account}/bill/override`, { timestamp: month, groupBy: 'service', overrides });
  }
  await call(`vt/key/${keyId}/value/vt-product-1`, { desc: 'Online shop' });
});

test('an amount entered for what has no value never grows by what a deletion leaves without one', async () => {
  const account = `prov/account/${accountId}`;
  const groupBy = 'vtag::Product';
  const includes = { dimensions: [] };
  const paid = async () => {
    const timePeriod = { start: '2026-01', end: '2026-02' };
    const body = { granularity: 'monthly', groupBy: 'total', timePeriod, includes, toCurrency: '' };
    const { bills } = (await call(`${account}/bills`, body)).dataPlane;
    return bills.map(({ payment }: { payment: { curr: { total: number } } }) => payment.curr.total);
  };
  const enter = (timestamp: string, by: string, groupKey: string) =>
    call(`${account}/bill/override`, {
      timestamp,
      groupBy: by,
      overrides: [{ groupKey, payment: 5, includes, disabled: false }],
    });
  const before = await paid();
  for (const month of ['2026-01', '2026-02']) await enter(month, groupBy, 'N/A');
  // Only one of two amounts for the same costs could hold.
  await expect(enter('2026-02', 'total', 'total')).rejects.toThrow('in common');
  const entered = await paid();
  expect(entered).not.toEqual(before);

  await call(`${account}/bill/lock?month=2026-01`, {});
  // Nor does it follow what has a value later, when anything has the bills made anew.
  const [{ mrn }] = (await units({ excludeTaggedKeyId: keyId })).list as [Unit];
  const given = { id: '', name: 'Later', keyId, valId: 'vt-product-6', accountId, mrns: [mrn], byDimList: true };
  const { groupId } = await call('vt/mapping/groups/update', given);
  await expect
    .poll(async () => (await groups()).find(group => group.groupId === groupId)?.status, { timeout: 15_000 })
    .toBe('Applied');
  await enter('2026-03', 'total', 'total');
  expect(await paid()).toEqual(entered);
  // What had no value has nothing to do with a value that goes.
  await engine.call('DELETE', `/v1/qan/vt/key/${keyId}/value/vt-product-6`);
  expect(await paid()).toEqual(entered);

  await engine.call('DELETE', `/v1/qan/vt/key/${keyId}`);
  expect(await paid()).toEqual([entered[0], before[1]]);
}, 30_000);
