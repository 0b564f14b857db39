import { read, utils } from '@e965/xlsx';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { parse } from 'yaml';
import type { ABill, DBill, UBill } from '#common/billRecords.ts';
import { startDemoEngine, type TestEngine } from '../testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from '../testing/startPostgres.ts';

// The sample company locks December and splits January apart.
const today = '2026-03-18';
const org = '/v1/qan/domain/org-larkfield';
const rules = `${org}/ruleset/rules-org-larkfield`;

let postgres: TestPostgres;
let engine: TestEngine;

beforeAll(async () => {
  postgres = await startPostgres();
  engine = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: today, TESVO_DEMO_TEAM: 'a long password' });
  await engine.signIn('nora.halvorsen@larkfield.example');
});

/* oxlint-disable typescript/no-explicit-any -- what the engine answers is read as it comes */

afterAll(async () => {
  await engine?.stop();
  await postgres?.stop();
});

/** The data of an answer; a refusal is thrown with the engine's message. */
async function ask(method: string, path: string, body?: unknown, grant = '') {
  const answer = await engine.call(method, path, body, grant ? { 'x-rbac-access-id': grant } : {});
  if (answer.code !== 0) throw new Error(`${answer.status} ${answer.error!.message}`);
  return answer.data;
}

const sheetOf = (bytes: Buffer, month: string) => utils.sheet_to_csv(read(bytes).Sheets[month]!);

type Row = { dimListId: string; unitMappingList: { unitId: string; coverage: number }[]; dimList: any[] };

const shop = { accountId: 'acc-aws-shop', rbacAccessId: '' };

async function rowsOf(query: object = {}): Promise<{ list: Row[]; total: number; count: number; unassigned: number }> {
  const scope = { paginator: { page: 1, pageSize: 100 } };
  return ask('POST', `${rules}/combos`, { ...shop, month: '', includes: { dimensions: [] }, scope, ...query });
}

const setRows = (change: object) => ask('POST', `${rules}/combos/set`, { ...shop, month: '', ...change });
const all = (unitId: string, coverage = 1) => [{ unitId, coverage }];

type Span = { start: string; end?: string; toCurrency?: string; grant?: string; namedAs?: string };

async function bills(path: string, { start, end = start, toCurrency = 'USD', grant, namedAs }: Span): Promise<UBill[]> {
  const granularity = start.length === 10 ? 'daily' : 'monthly';
  const body = { rulesetId: '', granularity, timePeriod: { start, end }, toCurrency, namedAs };
  return (await ask('POST', `${path}/bills`, body, grant)).dataPlane.bills;
}

const paid = (list: readonly { payment: { curr: { total: number } } }[]) =>
  list.reduce((sum, { payment }) => sum + payment.curr.total, 0);
const toCent = (amount: number) => Math.round(amount * 100) / 100;
const own = (bill: DBill) => bill.billByAccount!.filter(({ mountPoint }) => !mountPoint);

async function accountCost(accountId: string, month: string, grant = ''): Promise<number> {
  const body = {
    granularity: 'monthly',
    groupBy: 'total',
    timePeriod: { start: month, end: month },
    includes: { dimensions: [] },
    toCurrency: 'USD',
  };
  const answer = await ask('POST', `/v1/qan/prov/account/${accountId}/bills`, body, grant);
  return paid(answer.dataPlane.bills as ABill[]);
}

test.each(['2025-11', '2025-12', '2026-01', '2026-02', '2026-03'])(
  'in %s what the cost centres bear and what nobody does add up to the accounts',
  async month => {
    const [bill] = await bills(org, { start: month });
    const { list } = await ask('GET', `${rules}/accounts/progress?month=${month}`);
    for (const { accountId, rbacAccessId, total, assigned } of list) {
      expect(toCent(await accountCost(accountId, month, rbacAccessId))).toBe(total);
      // Mounted cost centres bear some of them.
      expect(paid(bill!.billByAccount!.filter(account => account.accountId === accountId))).toBeCloseTo(assigned, 1);
    }
    const sum = (field: 'total' | 'assigned') => list.reduce((all: number, entry: any) => all + entry[field], 0);
    expect(sum('assigned')).toBeLessThan(sum('total'));
    // Whoever only gets the file would take its total for all that the accounts cost.
    const { bytes } = await engine.call('POST', `${org}/bill/excel`, { month, toCurrency: 'USD' });
    const [, left] = /Not included: Unassigned \(\$([\d,.]+)\)/.exec(sheetOf(bytes, month).replaceAll('"', ''))!;
    expect(Number(left!.replaceAll(',', ''))).toBeCloseTo(sum('total') - sum('assigned'), 1);
    expect(paid(bill!.billByAccount!)).toBeCloseTo(bill!.payment.curr.total, 3);
    expect(paid(bill!.children!)).toBeCloseTo(bill!.payment.curr.total, 3);
    expect(paid(bill!.billByAccount!.flatMap(({ groups }) => groups!))).toBeCloseTo(bill!.payment.curr.total, 3);
  },
);

test('days add up to their month, and each period knows the one before', async () => {
  // January has a split of its own and December is locked: all three kinds of months are in it.
  const months = await bills(org, { start: '2025-12', end: '2026-02' });
  const days = await bills(org, { start: '2025-12-01', end: '2026-02-28' });
  for (const [index, month] of months.entries()) {
    const within = days.filter(({ timestamp }) => timestamp.startsWith(month.timestamp));
    expect(paid(within)).toBeCloseTo(month.payment.curr.total, 2);
    if (index > 0) expect(month.payment.prev.total).toBeCloseTo(months[index - 1]!.payment.curr.total, 2);
  }
});

test('what a mounted cost centre bears is not still to be allocated, and follows the rules of its own organisation', async () => {
  const mount = 'mount-mount-platform';
  const waf = async (query = {}) => (await rowsOf({ search: 'aws waf', ...query })).list;
  const [row] = (await waf()) as [Row];
  expect(row.unitMappingList).toMatchObject([{ unitId: mount, coverage: 1, unitName: '/Corporate/Platform (shared)' }]);
  expect(await waf({ unitId: 'unassigned' })).toEqual([]);
  const { monthlyMapping } = await ask('GET', `${rules}/mapping/2026-03`);
  const { groupMappingList } = monthlyMapping.accountMappingList.find((each: any) => each.accountId === shop.accountId);
  const group = groupMappingList.find(({ groupKey }: any) => groupKey === 'AWS WAF');
  expect(group.unitMappingList).toMatchObject(all(mount));
  await setRows({ dimListIds: [row.dimListId], units: [...all('unit-data', 0.4), ...all(mount, 0.3)] });
  expect((await waf())[0]!.unitMappingList).toMatchObject([...all('unit-data', 0.4), ...all(mount, 0.6)]);
  await setRows({ dimListIds: [row.dimListId], units: [] });
});

test('what nobody bears wholly is still to be allocated, and one request gives it to a cost centre', async () => {
  const halves = [...all('unit-web', 0.6), ...all('unit-data', 0.4)];
  await setRows({ match: { service: 'Amazon EBS' }, units: halves });
  const borne = await rowsOf({ unitId: 'unassigned' });
  const ebs = (await rowsOf({ includes: { dimensions: [{ key: 'service', values: ['Amazon EBS'] }] } })).total;
  await setRows({ match: { service: 'Amazon EBS' }, units: halves.slice(1) });
  const left = await rowsOf({ unitId: 'unassigned' });
  expect(left).toMatchObject({ total: borne.total + ebs, unassigned: borne.unassigned + ebs });
  const unassignedIn = async (month: string) => {
    const { list } = await ask('GET', `${rules}/months/coverage?year=2026&accountId=${shop.accountId}`);
    return list.find((entry: any) => entry.month === month).unassigned;
  };
  expect(await unassignedIn('2026-02')).toBe((await rowsOf({ month: '2026-02' })).unassigned);

  await setRows({ all: true, filter: { search: '', unitId: 'unassigned', includes: {} }, units: all('unit-finance') });
  expect(await rowsOf({ unitId: 'unassigned' })).toMatchObject({ total: 0, unassigned: 0 });
  const { list } = await ask('GET', `${rules}/accounts/progress?month=2026-02`);
  const { total, assigned } = list.find((entry: any) => entry.accountId === shop.accountId);
  expect(assigned).toBe(total);
  // What a mounted cost centre bore of them until now isn't counted twice.
  const [bill] = await bills(org, { start: '2026-02' });
  expect(toCent(paid(bill!.billByAccount!.filter(account => account.accountId === shop.accountId)))).toBe(total);
});

test('shares keep three decimals; a match takes all rows of a group, ids take those rows alone', async () => {
  const thirds = [0.333, 0.333, 0.334].map((coverage, index) => ({
    unitId: ['unit-web', 'unit-data', 'unit-mobile'][index]!,
    coverage,
  }));
  await setRows({ match: { service: 'Amazon EBS' }, units: thirds });
  const ebs = { includes: { dimensions: [{ key: 'service', values: ['Amazon EBS'] }] } };
  const { list } = await rowsOf(ebs);
  expect(list.length).toBeGreaterThan(1);
  for (const { unitMappingList } of list) {
    expect(unitMappingList.map(({ coverage }) => coverage)).toEqual([0.334, 0.333, 0.333]);
  }
  await setRows({ dimListIds: [list[0]!.dimListId], units: [] });
  expect((await rowsOf({ ...ebs, unitId: 'unassigned' })).list.map(({ dimListId }) => dimListId)).toEqual([
    list[0]!.dimListId,
  ]);
});

test('a month set apart changes alone, and gets its split back after the general rule had its turn or it was locked', async () => {
  const month = '2025-11';
  const [{ dimListId }] = (await rowsOf({ month, search: 'route 53' })).list as [Row];
  const sharesIn = async (of: string) =>
    (await rowsOf({ month: of, search: 'route 53' })).list
      .find(row => row.dimListId === dimListId)!
      .unitMappingList.map(({ unitId }) => unitId);
  const general = await sharesIn('');
  await ask('POST', `${rules}/months/exception`, { month });
  await setRows({ month, dimListIds: [dimListId], units: all('unit-logistics') });
  expect([await sharesIn(month), await sharesIn('')]).toEqual([['unit-logistics'], general]);
  await ask('POST', `${rules}/months/exception/delete`, { month });
  expect(await sharesIn(month)).toEqual(general);
  await ask('POST', `${rules}/months/exception`, { month });
  expect(await sharesIn(month)).toEqual(['unit-logistics']);
  await ask('POST', `${rules}/months/exception/delete`, { month });
  // Without a split of its own a month only shows the general rule, which is what changes.
  await setRows({ month, dimListIds: [dimListId], units: all('unit-data') });
  expect(await sharesIn('')).toEqual(['unit-data']);
  const lock = (value: boolean) => ask('POST', `${rules}/months/lock`, { month, lock: value });
  await lock(true);
  await lock(false);
  await ask('POST', `${rules}/months/exception`, { month });
  expect(await sharesIn(month)).toEqual(['unit-logistics']);
  await ask('POST', `${rules}/months/exception/delete`, { month });
  // What is unlocked for a late bill is still divided as it was locked, until somebody wants the general rule for it.
  await lock(true);
  await setRows({ dimListIds: [dimListId], units: all('unit-web') });
  await lock(false);
  expect(await sharesIn(month)).toEqual(['unit-data']);
  await lock(true);
  await lock(false);
  expect(await sharesIn(month)).toEqual(['unit-data']);
  await ask('POST', `${rules}/months/exception/delete`, { month });
  expect(await sharesIn(month)).toEqual(['unit-web']);
  // What nobody bore then, as of a cost centre that was deleted, may have been given away since.
  await setRows({ dimListIds: [dimListId], units: all('unit-web', 0.6) });
  await lock(true);
  await setRows({ dimListIds: [dimListId], units: [...all('unit-web', 0.6), ...all('unit-data', 0.4)] });
  await lock(false);
  expect(await sharesIn(month)).toEqual(['unit-web', 'unit-data']);
  // That holds also where somebody else bears other costs by now, which stay as they were.
  const [other] = (await rowsOf({ month, search: 'cloudwatch' })).list as [Row];
  await setRows({ dimListIds: [dimListId], units: all('unit-data', 0.4) });
  await setRows({ dimListIds: [other.dimListId], units: all('unit-web') });
  await lock(true);
  await setRows({ dimListIds: [dimListId], units: all('unit-data') });
  await setRows({ dimListIds: [other.dimListId], units: all('unit-mobile') });
  await lock(false);
  const completed = (await rowsOf({ month, search: 'route 53' })).list.find(row => row.dimListId === dimListId)!;
  expect(completed.unitMappingList).toMatchObject(all('unit-data'));
  const { list } = await rowsOf({ month, search: 'cloudwatch' });
  const kept = list.find(row => row.dimListId === other.dimListId)!;
  expect(kept.unitMappingList).toMatchObject(all('unit-web'));
  await ask('POST', `${rules}/months/exception/delete`, { month });
  await setRows({ dimListIds: [dimListId], units: all('unit-web') });
});

test('an account that joins after a month was set apart adds nothing to it until it is divided there', async () => {
  const joined = { accountId: 'acc-linode-status', rbacAccessId: '' };
  const span = { start: '2026-01', end: '2026-02' };
  const costs = async () => (await bills(org, span)).map(bill => toCent(bill.payment.curr.total));
  const [january, february] = (await costs()) as [number, number];
  await ask('POST', `${rules}/account/bind`, { ...joined, bind: true });
  await setRows({ ...joined, all: true, units: all('unit-data') });
  const own = await Promise.all(['2026-01', '2026-02'].map(month => accountCost(joined.accountId, month)));
  expect(Math.min(...own)).toBeGreaterThan(0);
  expect(await costs()).toEqual([january, toCent(february + own[1]!)]);
  expect((await rowsOf({ ...joined, month: '2026-01' })).unassigned).toBeGreaterThan(0);
  await setRows({ ...joined, month: '2026-01', all: true, units: all('unit-data') });
  expect(await costs()).toEqual([toCent(january + own[0]!), toCent(february + own[1]!)]);
  await ask('POST', `${rules}/account/bind`, { ...joined, bind: false });
});

test('details add up to the bill, for cost centres and for what is mounted', async () => {
  const month = { rulesetId: 'rules-org-larkfield', granularity: 'monthly', timestamp: '2026-02', toCurrency: 'USD' };
  const [bill] = await bills(org, { start: '2026-02' });
  expect(own(bill!).length).toBeLessThan(bill!.billByAccount!.length);
  for (const account of bill!.billByAccount!) {
    const mount = account.mountPoint;
    // The page puts the mount point before what is mounted.
    const unit = mount ? `${mount.id}-${mount.unitIdRemote}` : 'org-larkfield';
    const query = { ...month, accountId: account.accountId, groupKey: '', chargeType: '', iterateAll: true };
    const rows = await ask('POST', `${org}/bill/rows`, { ...query, mountPointId: mount?.id ?? '' });
    const usage = await ask('POST', `${org}/unit/${unit}/usage`, query);
    const scope = { paginator: { page: 1, pageSize: 1000 }, columnFilters: '[]' };
    const resources = await ask('POST', `${org}/unit/${unit}/list-resource-bill-summary`, { ...query, scope });
    const total = account.payment.curr.total;
    expect(paid(rows.dataPlane.list)).toBeCloseTo(total, 2);
    expect(paid(usage.dataPlane.usage.usageList.map((row: any) => row.bill))).toBeCloseTo(total, 2);
    expect(paid(resources.summaries)).toBeCloseTo(total, 2);
    expect(
      account.isResourceMapping ? ['total'] : rows.dataPlane.list[0].dims.map((dim: any) => dim.groupBy),
    ).toContain(account.groupBy);
  }
});

test('after an account is divided by something else its groups are compared with what they cost before', async () => {
  const changeBasis = async (mode: string, key: string) => {
    await ask('POST', `${rules}/account/mode`, { ...shop, month: '', mode, key });
    await setRows({ all: true, units: all('unit-web') });
  };
  await setRows({ all: true, units: all('unit-web') });
  // September keeps the basis of before; the months around it get the new one.
  await ask('POST', `${rules}/months/exception`, { month: '2025-09' });
  await changeBasis('vtag', 'Product');
  const earlier = (list: any[]) => toCent(list.reduce((sum, { payment }) => sum + payment.prev.total, 0));
  for (const { month, before, by } of [
    { month: '2025-10', before: '2025-09', by: 'vtag::Product' },
    { month: '2025-09', before: '2025-08', by: 'service' },
  ]) {
    const answer = await ask('POST', `/v1/qan/prov/account/${shop.accountId}/bills`, {
      granularity: 'monthly',
      groupBy: by,
      timePeriod: { start: before, end: before },
      includes: { dimensions: [] },
      toCurrency: 'USD',
    });
    const costs: [string, number][] = answer.dataPlane.bills[0].groups.map(({ groupKey, payment }: any) => {
      return [groupKey.key, toCent(payment.curr.total)];
    });
    expect(costs.length).toBeGreaterThan(2);

    const [bill] = await bills(org, { start: month });
    const account = own(bill!).find(({ accountId }) => accountId === shop.accountId)!;
    expect(account.groupBy).toBe(by);
    const compared = account.groups!.map(group => [group.groupKey.key, earlier([group])] as const);
    expect(new Map(compared.filter(([, cost]) => cost !== 0))).toEqual(new Map(costs));

    const [groupKey, cost] = costs[0]!;
    const detail = { rulesetId: '', granularity: 'monthly', timestamp: month, toCurrency: 'USD', groupKey };
    const of = { ...detail, accountId: shop.accountId, chargeType: '', iterateAll: true };
    const scope = { paginator: { page: 1, pageSize: 1000 }, columnFilters: '[]' };
    const usage = await ask('POST', `${org}/unit/org-larkfield/usage`, of);
    const resources = await ask('POST', `${org}/unit/org-larkfield/list-resource-bill-summary`, { ...of, scope });
    expect(earlier(usage.dataPlane.usage.usageList.map((row: any) => row.bill))).toBeCloseTo(cost, 0);
    expect([groupKey, earlier(resources.summaries)]).toEqual([groupKey, expect.closeTo(cost, 0)]);
  }
  await ask('POST', `${rules}/months/exception/delete`, { month: '2025-09' });
  await changeBasis('dim', '');
});

test("a virtual tag's value that was renamed since a month was locked can be compared with the days of that month", async () => {
  const rename = (desc: string) => ask('POST', '/v1/qan/vt/key/vt-product/value/vt-product-1', { desc });
  await ask('POST', `${rules}/account/mode`, { ...shop, month: '', mode: 'vtag', key: 'Product' });
  await setRows({ all: true, units: all('unit-web') });
  await ask('POST', `${rules}/months/lock`, { month: '2026-02', lock: true });
  const costs = async (namedAs?: string) => {
    const [day] = await bills(org, { start: '2026-02-03', namedAs });
    const { groups } = own(day!).find(({ accountId }) => accountId === shop.accountId)!;
    return Object.fromEntries(groups!.map(({ groupKey, payment }) => [groupKey.key, payment.curr.total]));
  };
  const { 'Online shop': shopCost, ...others } = await costs();
  expect(shopCost).toBeGreaterThan(0);
  await rename('Customer portal');
  expect(await costs()).toEqual({ 'Online shop': shopCost, ...others });
  expect(await costs('2026-03')).toEqual({ 'Customer portal': shopCost, ...others });
  await rename('Online shop');
  await ask('POST', `${rules}/months/lock`, { month: '2026-02', lock: false });
  await ask('POST', `${rules}/account/mode`, { ...shop, month: '', mode: 'dim', key: '' });
  await setRows({ all: true, units: all('unit-web') });
});

test('what a resource cost in each month of a range stands in their order, the last first', async () => {
  const timePeriod = { start: '2025-11-01', end: '2026-03-10' };
  const range = { rulesetId: '', accountId: shop.accountId, groupKey: '', timePeriod, toCurrency: 'USD', limit: 20 };
  const { summaries } = await ask('POST', `${org}/unit/org-larkfield/list-resource-bill-range-summary`, range);
  const months = summaries.map(({ coverageParts }: any) => coverageParts.map(({ month }: any) => month));
  expect(months[0]).toHaveLength(5);
  expect(months).toEqual(months.map((list: string[]) => list.toSorted().toReversed()));
});

test('an account has no costs in a month that nobody has entered for it yet, not ones of 0', async () => {
  const { account } = await ask('PUT', '/v1/qan/prov/account', { name: 'Rent', type: 'Custom' });
  const billList = [{ month: '2026-02', amount: 1200 }];
  await ask('POST', `/v1/qan/prov/account/${account.id}/raw`, { billList });
  const rent = { accountId: account.id, rbacAccessId: '' };
  await ask('POST', `${rules}/account/bind`, { ...rent, bind: true });
  await setRows({ ...rent, all: true, units: all('unit-finance') });
  // A locked month doesn't speak for the next one, nor do its names.
  for (const { lock, name } of [
    { lock: false, name: 'Finance' },
    { lock: true, name: 'Treasury' },
  ]) {
    await ask('POST', `${rules}/months/lock`, { month: '2026-02', lock });
    await ask('POST', `${org}/unit`, { id: 'unit-finance', name });
    const borne = (await bills(org, { start: '2026-02', end: '2026-03' })).map(bill =>
      own(bill).find(({ accountId }) => accountId === account.id),
    );
    const groups = [{ unitName: `/Corporate/${name}` }];
    expect(borne).toMatchObject([{ noData: false }, { noData: true, payment: { prev: { total: 1200 } }, groups }]);
  }
  await ask('POST', `${org}/unit`, { id: 'unit-finance', name: 'Finance' });
  const marchOf = async (unit: string) =>
    (await bills(`${org}/unit/${unit}`, { start: '2026-03' }))[0]!.billByAccount!.find(
      ({ accountId }) => accountId === account.id,
    )!;
  const enterMarch = (amount: number) =>
    ask('POST', `/v1/qan/prov/account/${account.id}/raw`, { billList: [{ month: '2026-03', amount }] });
  // Who bears it since a lock lacks the next one, not who bore it until then.
  await setRows({ ...rent, all: true, units: all('unit-web') });
  expect(await marchOf('unit-web')).toMatchObject({ noData: true, isUnentered: true });
  expect(await marchOf('unit-finance')).toMatchObject({ noData: false, payment: { prev: { total: 1200 } } });
  await ask('POST', `${rules}/months/lock`, { month: '2026-03', lock: true });
  await enterMarch(1300);
  expect(await marchOf('unit-web')).toMatchObject({ noData: true, isCutByLock: true });
  expect((await marchOf('unit-finance')).isCutByLock).toBeUndefined();
  await ask('POST', `${rules}/months/lock`, { month: '2026-03', lock: false });
  await ask('POST', `/v1/qan/prov/account/${account.id}/bills/purge`, {
    timePeriod: { start: '2026-03', end: '2026-03' },
  });
  await setRows({ ...rent, all: true, units: all('unit-finance') });
  await ask('POST', `${rules}/months/lock`, { month: '2026-02', lock: false });
  // A bill that comes after the month was locked isn't in it.
  await ask('POST', `${rules}/months/lock`, { month: '2026-03', lock: true });
  await enterMarch(1300);
  const [march] = await bills(org, { start: '2026-03' });
  expect(own(march!).find(({ accountId }) => accountId === account.id)).toMatchObject({
    noData: true,
    payment: { curr: { total: 0 }, prev: { total: 1200 } },
  });
  await ask('POST', `${rules}/months/lock`, { month: '2026-03', lock: false });
  await ask('POST', `${rules}/account/bind`, { ...rent, bind: false });
});

test('days are unknown to a cost centre whose only account has no bills of them, not free ones', async () => {
  const late = { accountId: 'acc-huawei-data', rbacAccessId: '' };
  await ask('POST', `${rules}/account/bind`, { ...late, bind: true });
  await setRows({ ...late, all: true, units: all('unit-finland') });
  const days = { start: '2026-03-15', end: '2026-03-18' };
  const unknown = (list: readonly { noData?: boolean }[]) => list.map(({ noData }) => noData);
  expect(unknown(await bills(`${org}/unit/unit-finland`, days))).toEqual([false, false, true, true]);
  expect(unknown(await bills(org, days))).toEqual([false, false, false, false]);
  const query = { unitId: 'unit-finland', rulesetId: 'rules-org-larkfield', timePeriod: days, toCurrency: '' };
  const { dataPlane } = await ask('POST', `${org}/bills/anomaly`, query);
  expect(unknown(dataPlane.anomalies)).toEqual([false, false, true, true]);
  await ask('POST', `${rules}/account/bind`, { ...late, bind: false });
});

test('neither what a cost centre bears only since a month was locked is an anomaly, nor what a deleted account cost before', async () => {
  const joined = { accountId: 'acc-huawei-data', rbacAccessId: '' };
  const lock = (value: boolean, month = '2026-02') => ask('POST', `${rules}/months/lock`, { month, lock: value });
  const query = { unitId: 'unit-finland', rulesetId: 'rules-org-larkfield', toCurrency: '' };
  const verdicts = async (timePeriod: Span) => {
    const { anomalies } = (await ask('POST', `${org}/bills/anomaly`, { ...query, timePeriod })).dataPlane;
    return anomalies.map(({ anomaly }: any) => anomaly.payment.onDemand.range);
  };
  const march = async () => {
    const days = await verdicts({ start: '2026-02-25', end: '2026-03-10' });
    expect(days).toHaveLength(14);
    return days.slice(4);
  };
  const drivers = async () => {
    const timePeriod = { start: '2026-03-01', end: '2026-03-01' };
    const { report } = await ask('POST', `${org}/bills/anomaly/cause`, { ...query, billType: 'payment', timePeriod });
    const charged = {
      ...query,
      accountId: joined.accountId,
      granularity: 'daily',
      timestamp: '2026-03-01',
      asJudged: true,
    };
    const { usage } = (await ask('POST', `${org}/unit/unit-finland/usage`, charged)).dataPlane;
    return { ...report.onDemand, before: usage.usageList.map(({ bill }: any) => bill.payment.prev.total) };
  };
  await lock(true);
  await ask('POST', `${rules}/account/bind`, { ...joined, bind: true });
  await setRows({ ...joined, all: true, units: all('unit-finland', 0.9) });
  const afterLock = { days: await march(), drivers: await drivers() };
  await lock(false);
  expect(afterLock).toEqual({ days: await march(), drivers: await drivers() });
  expect(afterLock.days[0]).toMatchObject({ isAnomaly: false, skipped: false });
  expect(afterLock.drivers.contributors).toMatchObject([{ name: 'Fin', contributionPct: expect.closeTo(100, 1) }]);
  expect(Math.max(...afterLock.drivers.before)).toBeGreaterThan(0);

  // An amount that somebody has entered for a month tells nothing of its days, also once it is locked.
  const entered = { groupKey: 'Cloud Servers', payment: 100, includes: { dimensions: [] }, disabled: false };
  const override = { timestamp: '2026-01', groupBy: 'service', overrides: [entered] };
  await ask('POST', `/v1/qan/prov/account/${joined.accountId}/bill/override`, override);
  const february = await verdicts({ start: '2026-02', end: '2026-02' });
  await lock(true, '2026-01');
  await lock(true);
  expect(await verdicts({ start: '2026-02', end: '2026-02' })).toEqual(february);
  await ask('DELETE', `/v1/qan/prov/account/${joined.accountId}`);
  // Bands also follow the months before, which aren't locked and have lost the account.
  const told = february.map(({ prev, isAnomaly }: any) => ({ prev, isAnomaly }));
  expect(await verdicts({ start: '2026-02', end: '2026-02' })).toMatchObject(told);
  await lock(false);
  await lock(false, '2026-01');
});

test('a locked month keeps its numbers and refuses edits, whatever happens afterwards', async () => {
  const read = async () => {
    const [bill] = (await bills(org, { start: '2025-12', toCurrency: 'EUR' })) as [UBill];
    const { billByAccount, children, payment, rateList } = bill;
    const { list: accounts } = await ask('GET', `${rules}/accounts?month=2025-12`);
    // What the month before had cost isn't this month's number.
    const groups = billByAccount!.flatMap(({ accountId, groups: list }) =>
      list!.flatMap(({ unitName, groupKey, coverage, price, payment: { curr } }) =>
        curr.total ? [[accountId, unitName, groupKey.key, coverage, price, curr]] : [],
      ),
    );
    const units = children!.map(child => [child.fullName, child.payment.curr]);
    const rows = (await rowsOf({ month: '2025-12' })).list.map(({ unitMappingList }) => unitMappingList);
    const file = parse((await engine.call('GET', `${rules}/download`)).text);
    const described = file.months.find((each: any) => each.month === '2025-12')?.accounts;
    return { total: payment.curr.total, groups, units, accounts, rows, rateList, described };
  };
  const [locked, openBefore] = [await read(), await bills(org, { start: '2026-02' })];
  expect(JSON.stringify(locked.described)).toContain('/Commerce/Mobile app');
  const ofMobile = () => bills(`${org}/unit/unit-mobile`, { start: '2025-12' });
  const mobile = paid(await ofMobile());
  await setRows({ match: { service: 'Amazon EC2' }, units: all('unit-finance') });
  await ask('DELETE', `${org}/unit/unit-mobile`);
  await ask('DELETE', `/v1/qan/prov/account/acc-tencent-mini`);
  await ask('POST', '/v1/qan/exchange/override', {
    date: '2025-12',
    rateList: [{ currencyCode: 'EUR', rateValue: 3 }],
  });
  await ask('POST', `${rules}/account/mode`, { ...shop, month: '', mode: 'tag', key: 'team' });
  await ask('POST', `${org}/unmount`, { id: 'mount-platform' });
  expect(await read()).toEqual(locked);
  expect(mobile).toBeGreaterThan(0);
  expect(paid(await ofMobile())).toBeCloseTo(mobile, 2);
  expect(await bills(org, { start: '2026-02' })).not.toEqual(openBefore);
  await expect(setRows({ month: '2025-12', all: true, units: [] })).rejects.toThrow(/^409 .*locked/);
  const joined = { accountId: 'acc-linode-status', rbacAccessId: '' };
  await ask('POST', `${rules}/account/bind`, { ...joined, bind: true });
  expect(await rowsOf({ ...joined, month: '2025-12' })).toMatchObject({ count: 0, list: [] });
  // Nobody can tell what a cost centre would have borne that was made after it: that isn't nothing.
  await ask('PUT', `${org}/unit`, { name: 'Founded' });
  const founded = (await ask('GET', `${org}/unit`)).list.find(({ name }: { name: string }) => name === '/Founded').id;
  // January has a split of its own.
  for (const month of ['', '2026-01']) await setRows({ ...joined, month, all: true, units: all(founded) });
  expect(await bills(`${org}/unit/${founded}`, { start: '2025-11', end: '2026-01' })).toMatchObject([
    { noData: false, billByAccount: [{ accountId: joined.accountId }] },
    { noData: true, billByAccount: [] },
    { noData: false, billByAccount: [{ accountId: joined.accountId }] },
  ]);
  await expect(ask('POST', `${rules}/months/exception`, { month: '2025-12' })).rejects.toThrow(/^409/);
  // The deleted account is named by a month that is locked after it, too.
  const accountsIn = async (month: string) =>
    (await ask('GET', `${rules}/accounts?month=${month}`)).list.map((each: typeof shop) => each.accountId).toSorted();
  const bound = await accountsIn('2026-02');
  const measured = async () => (await ask('GET', `${rules}/accounts/progress`)).month;
  expect(await measured()).toBe('2026-02');
  // The general rule decides nothing in a month with a split of its own.
  await ask('POST', `${rules}/months/exception`, { month: '2026-02' });
  expect(await measured()).toBe('2026-03');
  await ask('POST', `${rules}/months/exception/delete`, { month: '2026-02' });
  await ask('POST', `${rules}/months/lock`, { month: '2026-02', lock: true });
  // What is left to do isn't asked of a month that nobody can change.
  expect(await measured()).toBe('2026-03');
  expect(await accountsIn('2026-02')).toEqual(bound);
  await ask('POST', `${rules}/months/lock`, { month: '2025-12', lock: false });
  const { total } = await read();
  expect(total).not.toBeCloseTo(locked.total, 0);
  // Locked again it keeps what it has become.
  await ask('POST', `${rules}/months/lock`, { month: '2025-12', lock: true });
  expect((await read()).total).toBeCloseTo(total, 2);
  await ask('POST', `${rules}/months/lock`, { month: '2025-12', lock: false });
});

test.each([
  {
    case: 'shares beyond the whole',
    change: { all: true, units: [...all('unit-web', 0.7), ...all('unit-data', 0.4)] },
    says: /100%/,
  },
  { case: "another organisation's cost centre", change: { all: true, units: all('unit-platform') }, says: /^404/ },
  { case: 'rows chosen in two ways', change: { all: true, dimListIds: ['x'], units: [] }, says: /one way/ },
  { case: 'rows that are gone', change: { dimListIds: ['x'], units: [] }, says: /^409 .*changed/ },
  { case: 'a group by something else', change: { match: { "service' or 1=1": 'x' }, units: [] }, says: /matched by/ },
])('refuses $case', async ({ change, says }) => {
  await expect(setRows(change)).rejects.toThrow(says);
});

test('what comes from outside never becomes a column, and others can be read only as far as they share', async () => {
  await expect(rowsOf({ sortBy: 'value; drop table shares' })).rejects.toThrow(/^400 Unknown column/);
  await expect(rowsOf({ includes: { dimensions: [{ key: "x'", values: [] }] } })).rejects.toThrow(
    /^400 Unknown dimension/,
  );
  const foreign = '/v1/qan/domain/org-operations';
  const span = { start: '2026-02', grant: 'ra-robotics-unit' };
  expect(paid(await bills(`${foreign}/unit/unit-robotics`, span))).toBeGreaterThan(0);
  await expect(bills(`${foreign}/unit/unit-research`, span)).rejects.toThrow(/^403/);
  await expect(bills(foreign, span)).rejects.toThrow(/^403/);
  await expect(bills(foreign, { start: '2026-02' })).rejects.toThrow(/^404/);
  const borrowed = { accountId: 'acc-azure-robotics', rbacAccessId: 'ra-research', bind: true };
  await expect(ask('POST', `${rules}/account/bind`, borrowed)).rejects.toThrow(/^403/);
});

test('who is shared a cost centre reads the rules of a locked month with those below it that were deleted since', async () => {
  const [foreign, month] = ['/v1/qan/domain/org-operations', '2026-02'];
  const [ruleset, grant] = [`${foreign}/ruleset/rules-org-operations`, 'ra-robotics-unit'];
  const robots = { accountId: 'acc-azure-robotics', rbacAccessId: '' };
  await engine.signIn('ines.okafor@larkfield.example');
  await ask('PUT', `${foreign}/unit`, { name: 'Arms', parentId: 'unit-robotics' });
  const arms = (await ask('GET', `${foreign}/unit`)).list.find(({ name }: any) => name.endsWith('/Arms')).id;
  await ask('POST', `${ruleset}/combos/set`, { ...robots, month: '', all: true, units: all(arms) });
  await ask('POST', `${ruleset}/months/lock`, { month, lock: true });
  await ask('DELETE', `${foreign}/unit/${arms}`);
  await engine.signIn('nora.halvorsen@larkfield.example');
  const mapping = await ask('GET', `${ruleset}/mapping/${month}`, undefined, grant);
  expect(JSON.stringify(mapping)).toContain(arms);
  const file = await engine.call('GET', `${ruleset}/download`, undefined, { 'x-rbac-access-id': grant });
  expect(file.text).toContain('/Robotics/Arms');
});

test('an account without resources in its bills keeps its division: it can be by nothing smaller', async () => {
  const ledger = { accountId: 'acc-oracle-finance', rbacAccessId: '' };
  await ask('POST', `${rules}/account/bind`, { ...ledger, bind: true });
  const change = { ...ledger, month: '', mode: 'resource' };
  await expect(ask('POST', `${rules}/account/mode`, change)).rejects.toThrow(/^400 .*no single resources/);
});

test('a month set apart while an account was divided by resource takes its edits after that has changed', async () => {
  // January is set apart.
  const office = { accountId: 'acc-azure-office', rbacAccessId: '' };
  await ask('POST', `${rules}/account/mode`, { ...office, month: '', mode: 'dim', key: '' });
  const { count } = await rowsOf({ ...office, month: '2026-01' });
  await setRows({ ...office, month: '2026-01', all: true, units: all('unit-finance') });
  expect(await rowsOf({ ...office, month: '2026-01', unitId: 'unit-finance' })).toMatchObject({ total: count });
  expect(await rowsOf({ ...office, unitId: 'unit-finance' })).toMatchObject({ total: 0 });
});

test('organisations never bear each other in a circle, nor the same twice', async () => {
  const mount = { domainIdRemote: 'org-larkfield', parentId: 'org-platforms', rulesetIdRemote: 'rules-org-larkfield' };
  const into = '/v1/qan/domain/org-platforms/mount';
  const back = { domainIdRemote: 'org-platforms', parentId: 'org-larkfield', rulesetIdRemote: 'rules-org-platforms' };
  await ask('POST', `${org}/mount`, back);
  const part = { ...back, unitIdRemote: 'unit-support' };
  await expect(ask('POST', `${org}/mount`, part)).rejects.toThrow(/^409 .*already/);
  await expect(ask('POST', into, mount)).rejects.toThrow(/^409/);
});

test('what was mounted keeps its name when its organisation is deleted', async () => {
  await ask('DELETE', '/v1/qan/domain/org-platforms');
  const { mounts } = (await ask('GET', `${org}/unit`)).tree;
  expect(mounts.filter(({ mountPoint }: any) => mountPoint.broken)).toMatchObject([
    { shortName: 'Laboratory' },
    { shortName: 'Shared platforms' },
  ]);
});

test('a mount says whose it is where something else of its name stands beside it', async () => {
  const { domain } = await ask('PUT', '/v1/qan/domain', { name: 'Nordwind A/S', desc: '' });
  await ask('POST', `${org}/mount`, { domainIdRemote: domain.id, nameOverride: 'Commerce' });
  const { mounts } = (await ask('GET', `${org}/unit`)).tree;
  const { shortName, fullName } = mounts.at(-1);
  expect(shortName).toBe('Commerce (Nordwind A/S)');
  // The company's own stroke doesn't part the path.
  expect(fullName.split('/')).toHaveLength(2);
});

test('the same region of two brands of one organisation is told apart by the brand', async () => {
  const brands = (await ask('PUT', '/v1/qan/domain', { name: 'Brands', desc: '' })).domain.id;
  const regions = (await ask('PUT', '/v1/qan/domain', { name: 'Regions', desc: '' })).domain.id;
  const [units, mounts] = [`/v1/qan/domain/${brands}/unit`, `/v1/qan/domain/${regions}/mount`];
  const treeOf = async (id: string) => (await ask('GET', `/v1/qan/domain/${id}/unit`)).tree;
  for (const name of ['Burger', 'Pizza']) await ask('PUT', units, { name });
  for (const { id } of (await treeOf(brands)).children) await ask('PUT', units, { name: 'North', parentId: id });
  for (const { children } of (await treeOf(brands)).children) {
    await ask('POST', mounts, { domainIdRemote: brands, unitIdRemote: children[0].id });
  }
  const names = async () => (await treeOf(regions)).mounts.map(({ shortName }: any) => shortName);
  expect(await names()).toEqual(['North (Burger)', 'North (Pizza)']);
  // Beside what comes from elsewhere the brand alone would say too little.
  await ask('PUT', `/v1/qan/domain/${regions}/unit`, { name: 'North' });
  expect(await names()).toEqual(['North (Brands · Burger)', 'North (Brands · Pizza)']);
});

test('the file of a ruleset tells two accounts of one name apart', async () => {
  const twins = ['acc-agora-live', 'acc-openai-assist'];
  for (const accountId of twins) {
    await ask('POST', `/v1/qan/prov/account/${accountId}`, { name: 'Twin' });
    await ask('POST', `${rules}/account/bind`, { accountId, rbacAccessId: '', bind: true });
  }
  const { accounts } = parse((await engine.call('GET', `${rules}/download`)).text);
  const names = accounts.map((each: { account: string }) => each.account);
  expect(names).toEqual(expect.arrayContaining(twins.map(id => `Twin (${id})`)));
});

test('a month that was locked before its last bills came goes on naming whose it lacks, also in a file', async () => {
  const [month, account] = ['2026-03', 'acc-gcp-data'];
  const expected = async () => (await bills(org, { start: month }))[0]!.payment.est?.total;
  const whileOpen = await expected();
  await ask('POST', `${rules}/months/lock`, { month, lock: true });
  // What is booked so far would pass for all that the month will have cost.
  expect(await expected()).toBeCloseTo(whileOpen!, 0);
  await engine.stop();
  engine = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-04-20', TESVO_DEMO_TEAM: 'a long password' });
  await engine.signIn('nora.halvorsen@larkfield.example');
  const readMonth = async () => {
    const [cut, next] = (await bills(org, { start: month, end: '2026-04' })).map(bill =>
      own(bill).find(({ accountId }) => accountId === account)!,
    );
    const { bytes } = await engine.call('POST', `${org}/bill/excel`, { month, toCurrency: 'USD' });
    return { ...cut!, isNextCompared: !next!.isPreviousCut, file: sheetOf(bytes, month) };
  };
  const locked = await readMonth();
  expect(locked.payment.est!.total).toBeGreaterThan(locked.payment.curr.total * 1.2);
  expect(locked.file).toMatch(/Not included: .*Data platform \(2026-03\)/);
  expect(locked).toMatchObject({ isCutByLock: true, isNextCompared: false });
  await ask('POST', `${rules}/months/lock`, { month, lock: false });
  const open = await readMonth();
  expect(open.payment.curr.total).toBeGreaterThan(locked.payment.curr.total * 1.2);
  expect(open.payment.est!.total).toBe(open.payment.curr.total);
  expect(open.isCutByLock).toBeUndefined();
  expect(open.isNextCompared).toBe(true);
  expect(open.file).not.toContain('Data platform (2026-03)');
});
