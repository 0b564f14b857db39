/*
 * Tests the allocation of an organisation's costs end to end: a demo engine over a Postgres with
 * sample data, asked through its routes as a signed-in user. Many checks read the same money in
 * two ways and compare the sums. The tests share one engine and one database and run in order, and
 * several leave changes behind: rules are rewritten, and the test of the locked month deletes a
 * cost centre and an account and unlocks December. A test that needs the sample as it was has to
 * come before those.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ABill, DBill, UBill } from '#common/billRecords.ts';
import { sampleCluster } from '../testing/sampleCluster.ts';
import { startDemoEngine, type TestEngine } from '../testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from '../testing/startPostgres.ts';

// The sample company locks December and splits January apart.
const today = '2026-03-18';
const org = '/v1/qan/domain/org-larkfield';
const rules = `${org}/ruleset/rules-org-larkfield`;

let postgres: TestPostgres;
let engine: TestEngine;

beforeAll(async () => {
  const environment = { TESVO_DEMO_TODAY: today, TESVO_DEMO_TEAM: 'a long password' };
  // The database and the engine get the same environment, so both take the same day as today.
  postgres = await startPostgres(await sampleCluster(environment));
  engine = await startDemoEngine(postgres, environment);
  // What follows is asked as this user, which is what makes some organisations foreign in the
  // refusals further down.
  await engine.signIn('nora.halvorsen@larkfield.example');
});

/* oxlint-disable typescript/no-explicit-any -- what the engine answers is read as it comes */

afterAll(async () => {
  // If starting failed halfway, one or both are undefined; the optional calls still stop whatever
  // did start.
  await engine?.stop();
  await postgres?.stop();
});

/** The data of an answer; a refusal is thrown with the engine's message. */
async function ask(method: string, path: string, body?: unknown, grant = '') {
  // Without a grant the header is left out altogether, and the request counts as one for the
  // caller's own things.
  const answer = await engine.call(method, path, body, grant ? { 'x-rbac-access-id': grant } : {});
  // The status comes first in the message, so a test can match a refusal with a pattern such as
  // /^409/.
  if (answer.code !== 0) throw new Error(`${answer.status} ${answer.error!.message}`);
  return answer.data;
}

type Row = { dimListId: string; unitMappingList: { unitId: string; coverage: number }[]; dimList: any[] };

const shop = { accountId: 'acc-aws-shop', rbacAccessId: '' };

/**
 * An empty month means the general rule. The query is spread last, so a test can replace the month
 * or the dimensions.
 */
async function rowsOf(query: object = {}): Promise<{ list: Row[]; total: number; count: number; unassigned: number }> {
  const scope = { paginator: { page: 1, pageSize: 100 } };
  return ask('POST', `${rules}/combos`, { ...shop, month: '', includes: { dimensions: [] }, scope, ...query });
}

/**
 * The change says which rows are meant, by ids, by a match or by all of them, and may name a month
 * in place of the general rule.
 */
const setRows = (change: object) => ask('POST', `${rules}/combos/set`, { ...shop, month: '', ...change });
/**
 * Returns a list so that splits can be put together by spreading: 0.6 for one cost centre and 0.4
 * for another make a whole.
 */
const all = (unitId: string, coverage = 1) => [{ unitId, coverage }];

type Span = { start: string; end?: string; toCurrency?: string; grant?: string };

async function bills(path: string, { start, end = start, toCurrency = 'USD', grant }: Span): Promise<UBill[]> {
  // Ten characters, as in 2026-02-18, ask for days; seven, as in 2026-02, ask for months. Without
  // an end, one period is read.
  const granularity = start.length === 10 ? 'daily' : 'monthly';
  const body = { rulesetId: '', granularity, timePeriod: { start, end }, toCurrency };
  return (await ask('POST', `${path}/bills`, body, grant)).dataPlane.bills;
}

const paid = (list: readonly { payment: { curr: { total: number } } }[]) =>
  list.reduce((sum, { payment }) => sum + payment.curr.total, 0);
/**
 * The progress of accounts is given in whole cents; other sums must be rounded before they can be
 * compared with it exactly.
 */
const toCent = (amount: number) => Math.round(amount * 100) / 100;
/**
 * Leaves out what reaches the bill through a mounted organisation.
 */
const own = (bill: DBill) => bill.billByAccount!.filter(({ mountPoint }) => !mountPoint);

/**
 * Reads the account's bill without any organisation, as the independent figure that the allocation
 * is held against.
 */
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

// These months cover each kind: ones under the general rule, the locked December, January with its
// own split, and March, which still runs on the 18th.
test.each(['2025-11', '2025-12', '2026-01', '2026-02', '2026-03'])(
  'in %s what the cost centres bear and what nobody does add up to the accounts',
  async month => {
    const [bill] = await bills(org, { start: month });
    const { list } = await ask('GET', `${rules}/accounts/progress?month=${month}`);
    // Shared accounts are in the list too; their grant has to go along, or their bill could not be
    // read.
    for (const { accountId, rbacAccessId, total, assigned } of list) {
      expect(toCent(await accountCost(accountId, month, rbacAccessId))).toBe(total);
      // Mounted cost centres bear some of them.
      expect(paid(bill!.billByAccount!.filter(account => account.accountId === accountId))).toBeCloseTo(assigned, 1);
    }
    const sum = (field: 'total' | 'assigned') => list.reduce((all: number, entry: any) => all + entry[field], 0);
    // Something must be left over, or the comparison above could not tell assigned costs from
    // total ones.
    expect(sum('assigned')).toBeLessThan(sum('total'));
    // The same total is reached by accounts, by cost centres below and by the groups within each
    // account.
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
    // A month's timestamp is the beginning of its days' timestamps: 2026-01 picks 2026-01-01 to
    // 2026-01-31.
    const within = days.filter(({ timestamp }) => timestamp.startsWith(month.timestamp));
    expect(paid(within)).toBeCloseTo(month.payment.curr.total, 2);
    // The first month is skipped, as the one before it wasn't read.
    if (index > 0) expect(month.payment.prev.total).toBeCloseTo(months[index - 1]!.payment.curr.total, 2);
  }
  // A month that still runs is compared with the same days alone.
  const shopIn = (bill: UBill) => own(bill).filter(({ accountId }) => accountId === 'acc-aws-shop');
  const [march] = await bills(org, { start: '2026-03' });
  // Today is 18 March, so the comparison covers 1 to 18 February and not the whole month.
  const sameDays = await bills(org, { start: '2026-02-01', end: '2026-02-18' });
  expect(shopIn(march!)[0]!.payment.prev.total).toBeCloseTo(paid(sameDays.flatMap(shopIn)), 2);
});

test('what a mounted cost centre bears is not still to be allocated, unless the organisation divides it itself', async () => {
  const mount = 'mount-mount-platform';
  const waf = async (query = {}) => (await rowsOf({ search: 'aws waf', ...query })).list;
  const [row] = (await waf()) as [Row];
  expect(row.unitMappingList).toMatchObject([{ unitId: mount, coverage: 1, unitName: '/Corporate/Platform (shared)' }]);
  // The mount bears the row wholly, so nothing of it is open although the organisation has set no
  // split.
  expect(await waf({ unitId: 'unassigned' })).toEqual([]);
  await setRows({ dimListIds: [row.dimListId], units: [...all('unit-data', 0.4), ...all(mount, 0.3)] });
  // Lists must match in length as well: the 0.3 meant for the mount is not listed beside the 0.4.
  expect((await waf())[0]!.unitMappingList).toMatchObject(all('unit-data', 0.4));
  // Takes the organisation's split away again, so that later tests find the row without one.
  await setRows({ dimListIds: [row.dimListId], units: [] });
});

test('what nobody bears wholly is still to be allocated, and one request gives it to a cost centre', async () => {
  const halves = [...all('unit-web', 0.6), ...all('unit-data', 0.4)];
  await setRows({ match: { service: 'Amazon EBS' }, units: halves });
  // With 0.6 and 0.4 these costs are borne wholly; this is the state to compare with.
  const borne = await rowsOf({ unitId: 'unassigned' });
  const ebs = (await rowsOf({ includes: { dimensions: [{ key: 'service', values: ['Amazon EBS'] }] } })).total;
  // Only the 0.4 is left, so 60 % of these costs have no bearer.
  await setRows({ match: { service: 'Amazon EBS' }, units: halves.slice(1) });
  const left = await rowsOf({ unitId: 'unassigned' });
  // A row borne in part counts as unassigned in full: the figures rise by all of `ebs`, not by 0.6
  // of it.
  expect(left).toMatchObject({ total: borne.total + ebs, unassigned: borne.unassigned + ebs });
  const unassignedIn = async (month: string) => {
    const { list } = await ask('GET', `${rules}/months/coverage?year=2026&accountId=${shop.accountId}`);
    return list.find((entry: any) => entry.month === month).unassigned;
  };
  // February has no split of its own, so the overview of months and the rows must agree on what
  // the general rule leaves open.
  expect(await unassignedIn('2026-02')).toBe((await rowsOf({ month: '2026-02' })).unassigned);

  // The filter travels with the request in place of ids, so the engine itself finds the rows that
  // are open.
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
  // The three add up to exactly 1; rounded to two decimals they would be 0.99 and leave a
  // remainder.
  const thirds = [0.333, 0.333, 0.334].map((coverage, index) => ({
    unitId: ['unit-web', 'unit-data', 'unit-mobile'][index]!,
    coverage,
  }));
  await setRows({ match: { service: 'Amazon EBS' }, units: thirds });
  const ebs = { includes: { dimensions: [{ key: 'service', values: ['Amazon EBS'] }] } };
  const { list } = await rowsOf(ebs);
  // With a single row, a match and an id would do the same and the test would show nothing.
  expect(list.length).toBeGreaterThan(1);
  for (const { unitMappingList } of list) {
    // The largest share is listed first, although it was sent last.
    expect(unitMappingList.map(({ coverage }) => coverage)).toEqual([0.334, 0.333, 0.333]);
  }
  await setRows({ dimListIds: [list[0]!.dimListId], units: [] });
  // Had the id cleared its whole group, the other rows would be open as well.
  expect((await rowsOf({ ...ebs, unitId: 'unassigned' })).list.map(({ dimListId }) => dimListId)).toEqual([
    list[0]!.dimListId,
  ]);
});

test('a month set apart changes alone, and gets its split back after the general rule had its turn', async () => {
  const month = '2025-11';
  const [{ dimListId }] = (await rowsOf({ month, search: 'route 53' })).list as [Row];
  // A row keeps its dimListId from month to month, which is how it is found again in the general
  // rule.
  const sharesIn = async (of: string) =>
    (await rowsOf({ month: of, search: 'route 53' })).list
      .find(row => row.dimListId === dimListId)!
      .unitMappingList.map(({ unitId }) => unitId);
  const general = await sharesIn('');
  await ask('POST', `${rules}/months/exception`, { month });
  await setRows({ month, dimListIds: [dimListId], units: all('unit-logistics') });
  // The month has the new split while the general rule is as it was.
  expect([await sharesIn(month), await sharesIn('')]).toEqual([['unit-logistics'], general]);
  await ask('POST', `${rules}/months/exception/delete`, { month });
  expect(await sharesIn(month)).toEqual(general);
  await ask('POST', `${rules}/months/exception`, { month });
  // Ending the exception has only set the month's split aside: setting the month apart again
  // brings it back, not a copy of the general rule.
  expect(await sharesIn(month)).toEqual(['unit-logistics']);
  await ask('POST', `${rules}/months/exception/delete`, { month });
  // Without a split of its own a month only shows the general rule, which is what changes.
  await setRows({ month, dimListIds: [dimListId], units: all('unit-data') });
  expect(await sharesIn('')).toEqual(['unit-data']);
});

test('details add up to the bill, for cost centres and for what is mounted', async () => {
  const month = { rulesetId: 'rules-org-larkfield', granularity: 'monthly', timestamp: '2026-02', toCurrency: 'USD' };
  const [bill] = await bills(org, { start: '2026-02' });
  // Makes sure that something mounted is in the bill; otherwise the loop would pass without
  // testing it.
  expect(own(bill!).length).toBeLessThan(bill!.billByAccount!.length);
  for (const account of bill!.billByAccount!) {
    const mount = account.mountPoint;
    // The page puts the mount point before what is mounted.
    const unit = mount ? `${mount.id}-${mount.unitIdRemote}` : 'org-larkfield';
    // An empty group and charge type narrow nothing, so each answer has to cover the account's
    // whole amount.
    const query = { ...month, accountId: account.accountId, groupKey: '', chargeType: '', iterateAll: true };
    const rows = await ask('POST', `${org}/bill/rows`, { ...query, mountPointId: mount?.id ?? '' });
    const usage = await ask('POST', `${org}/unit/${unit}/usage`, query);
    const scope = { paginator: { page: 1, pageSize: 1000 }, columnFilters: '[]' };
    const resources = await ask('POST', `${org}/unit/${unit}/list-resource-bill-summary`, { ...query, scope });
    const total = account.payment.curr.total;
    // Rows, usage and resources are three routes to the same money, each checked against the bill.
    expect(paid(rows.dataPlane.list)).toBeCloseTo(total, 2);
    expect(paid(usage.dataPlane.usage.usageList.map((row: any) => row.bill))).toBeCloseTo(total, 2);
    expect(paid(resources.summaries)).toBeCloseTo(total, 2);
    // An account mapped by resources must be grouped by total; for others the grouping must be
    // among the dimensions of the first row.
    expect(
      account.isResourceMapping ? ['total'] : rows.dataPlane.list[0].dims.map((dim: any) => dim.groupBy),
    ).toContain(account.groupBy);
  }
});

test('a locked month keeps its numbers and refuses edits, whatever happens afterwards', async () => {
  // Read in euros on purpose: the exchange rate changed below would show here if the lock didn't
  // hold it.
  const read = async () => {
    const [{ billByAccount, children, payment }] = (await bills(org, { start: '2025-12', toCurrency: 'EUR' })) as [
      UBill,
    ];
    // What the month before had cost isn't this month's number.
    const groups = billByAccount!.flatMap(({ accountId, groups: list }) =>
      list!.flatMap(({ unitName, groupKey, coverage, price, payment: { curr } }) =>
        curr.total ? [[accountId, unitName, groupKey.key, coverage, price, curr]] : [],
      ),
    );
    return { total: payment.curr.total, groups, units: children!.map(child => [child.fullName, child.payment.curr]) };
  };
  // February is open and serves as the counterpart: it has to change where December must not.
  const [locked, openBefore] = [await read(), await bills(org, { start: '2026-02' })];
  const ofMobile = () => bills(`${org}/unit/unit-mobile`, { start: '2025-12' });
  const mobile = paid(await ofMobile());
  // From here each request changes another source of the numbers: the rule, a cost centre, an
  // account, a rate, the way of splitting and a mount.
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
  // The cost centre is deleted by now, yet its bill for the locked month can still be read.
  expect(paid(await ofMobile())).toBeCloseTo(mobile, 2);
  // If February had stayed the same, an unchanged December would prove nothing about the lock.
  expect(await bills(org, { start: '2026-02' })).not.toEqual(openBefore);
  await expect(setRows({ month: '2025-12', all: true, units: [] })).rejects.toThrow(/^409 .*locked/);
  await expect(ask('POST', `${rules}/months/exception`, { month: '2025-12' })).rejects.toThrow(/^409/);
  await ask('POST', `${rules}/months/lock`, { month: '2025-12', lock: false });
  // Once unlocked, December is worked out anew from what changed, so its total has to move.
  expect((await read()).total).not.toBeCloseTo(locked.total, 0);
});

// In the first case 0.7 and 0.4 make 1.1, more than there is to share out. An empty list of units
// is valid in itself, so the cases that send one are refused for how they choose rows.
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
  // The grant covers a single cost centre: its neighbour and the organisation around it are
  // refused with 403.
  expect(paid(await bills(`${foreign}/unit/unit-robotics`, span))).toBeGreaterThan(0);
  await expect(bills(`${foreign}/unit/unit-research`, span)).rejects.toThrow(/^403/);
  await expect(bills(foreign, span)).rejects.toThrow(/^403/);
  // Without a grant the answer is 404, which doesn't reveal that the organisation exists.
  await expect(bills(foreign, { start: '2026-02' })).rejects.toThrow(/^404/);
  const borrowed = { accountId: 'acc-azure-robotics', rbacAccessId: 'ra-research', bind: true };
  // A grant must cover the account it is named with; holding some other one isn't enough to bind
  // it.
  await expect(ask('POST', `${rules}/account/bind`, borrowed)).rejects.toThrow(/^403/);
});

test('organisations never bear each other in a circle', async () => {
  const mount = { domainIdRemote: 'org-larkfield', parentId: 'org-platforms', rulesetIdRemote: 'rules-org-larkfield' };
  const into = '/v1/qan/domain/org-platforms/mount';
  const back = { domainIdRemote: 'org-platforms', parentId: 'org-larkfield', rulesetIdRemote: 'rules-org-platforms' };
  // This mount is accepted and puts org-platforms below org-larkfield, so the opposite one would
  // close the circle.
  await ask('POST', `${org}/mount`, back);
  await expect(ask('POST', into, mount)).rejects.toThrow(/^409/);
});
