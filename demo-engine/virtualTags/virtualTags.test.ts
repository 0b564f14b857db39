/*
 * Tests virtual tags through the engine's HTTP calls: giving values to units, the delay until the
 * bills follow, refused column names, and renames that reach whatever mentions a tag. The tests
 * share one engine and one copy of the sample database, so what one writes is there for the next.
 * The first two compare the groups, which show a new value at once, with the coverage of the
 * bills, which follows some seconds later; so they poll and have longer time limits.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleCluster } from '../testing/sampleCluster.ts';
import { startDemoEngine, type TestEngine } from '../testing/startDemoEngine.ts';
import { startPostgres, type TestPostgres } from '../testing/startPostgres.ts';

let postgres: TestPostgres;
let engine: TestEngine;

beforeAll(async () => {
  // The cluster and the engine must get the same day: the cluster's folder is chosen by it, and
  // its data was made for it.
  const environment = { TESVO_DEMO_TODAY: '2026-03-18' };
  postgres = await startPostgres(await sampleCluster(environment));
  engine = await startDemoEngine(postgres, environment);
  await engine.signIn();
});

afterAll(async () => {
  // The engine goes first, as it works on the database. Either is undefined if beforeAll failed
  // before it was started.
  await engine?.stop();
  await postgres?.stop();
});

const accountId = 'acc-aws-shop';
const keyId = 'vt-product';

async function call(path: string, body: object) {
  const answer = await engine.call('POST', `/v1/qan/${path}`, body);
  // Makes a refusal an exception with the engine's message, which the tests match with toThrow.
  if (answer.code !== 0) throw new Error(answer.error?.message);
  return answer.data;
}

type Group = { groupId: string; accountId: string; valId: string; status: string; mrns: string[] };
type Unit = { mrn: string; vTagList: { keyId: string; valueId: string }[] };

const groups = async (of = accountId): Promise<Group[]> =>
  (await call('vt/mapping/groups', { keyId, accountId: of })).list;
/**
 * One page of up to 5000 units stands for the whole list. What is passed in more comes last and
 * can replace the account.
 */
const units = (more: object = {}): Promise<{ list: Unit[]; total: number }> =>
  call('vt/resource/raw', { accountId, keyId, scope: { paginator: { page: 1, pageSize: 5000 } }, ...more });
const assigned = async (): Promise<number> => (await call('vt/coverage', { accountId, keyId })).coverage.assigned;
const valueOf = ({ vTagList }: Unit) => vTagList.find(tag => tag.keyId === keyId)?.valueId;

test('a value shows at once and reaches the bills when all months are rewritten', async () => {
  const before = await assigned();
  const free = await units({ excludeTaggedKeyId: keyId });
  expect(free.total).toBeGreaterThan(5);
  // This unit has a value already, so the new group both fills gaps and takes a unit over from
  // another group.
  const moved = (await groups()).find(({ valId }) => valId === 'vt-product-3')!.mrns[0]!;
  const mrns = [...free.list.map(({ mrn }) => mrn), moved];
  const body = { id: '', name: 'Wholesale', keyId, valId: 'vt-product-6', accountId, mrns };
  // The account goes by dimension, whatever another client may still show.
  await expect(call('vt/mapping/groups/update', { ...body, byDimList: false })).rejects.toThrow('method');
  const { groupId } = await call('vt/mapping/groups/update', { ...body, overrideExisting: true, byDimList: true });

  const { list } = await units();
  expect(list.filter(unit => valueOf(unit) === 'vt-product-6').map(({ mrn }) => mrn)).toHaveLength(mrns.length);
  const saved = (await groups()).find(group => group.groupId === groupId)!;
  // Progress goes by the clock: after 5 of the 10 seconds in applySeconds, 7 of the 14 months
  // count as processed.
  expect(saved).toMatchObject({ status: 'Updating', totalCount: 14 });
  // One value for each unit.
  expect((await groups()).filter(group => group.mrns.includes(moved))).toHaveLength(1);
  // The groups already say otherwise, but the bills still have their old values.
  expect(await assigned()).toBe(before);

  // Rewriting takes 10 seconds by applySeconds, so 15 leave some room.
  await expect
    .poll(async () => (await groups()).find(group => group.groupId === groupId)?.status, { timeout: 15_000 })
    .toBe('Applied');
  const after = await assigned();
  expect(after).toBeGreaterThan(before);

  expect((await engine.call('DELETE', `/v1/qan/vt/mapping/groups/${groupId}`)).code).toBe(0);
  // Asks only for a fall: the moved unit has left its earlier group, so the sum needn't return to
  // what it was before. Nothing polls here, so the deletion has to show in the bills at once.
  expect(await assigned()).toBeLessThan(after);
}, 30_000);

test('what a condition finds and what is listed without a value is everything', async () => {
  const account = { keyId, accountId: 'acc-gcp-data' };
  // A group without mrns goes by its condition. The last one of this account has to be such a
  // group.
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
  // Turns what the condition finds into a list of units, as the check of mrns below shows.
  await call('vt/mapping/groups/materialize', { groupId: condition!.groupId });
  const found = (await groups(account.accountId)).find(({ groupId }) => groupId === condition!.groupId);
  expect(found!.mrns.length).toBeGreaterThan(0);
  // Until the bills are rewritten, the old values stand in them.
  expect(await left()).toBe(before);
  // The free units have a value now and the condition's finds keep theirs, so no cost may be left
  // over.
  await expect.poll(left, { timeout: 15_000 }).toBe(0);
}, 30_000);

test('names from outside pick a column and are never SQL', async () => {
  await expect(units({ sortBy: "'; drop table items; --" })).rejects.toThrow('Unknown column');
  // Plain objects inherit a property of this name, so a lookup that also takes inherited ones
  // would find a column here.
  await expect(units({ sortBy: 'constructor' })).rejects.toThrow('Unknown column');
});

test('what goes by a tag follows its names', async () => {
  const dimensions = [{ key: 'vtag::环境', values: ['生产'] }];
  const body = { name: 'Live', targetId: accountId, targetType: 'account', attributes: { dimensions } };
  await call('budgets', body);
  const tagged = (values: string[]) => ({
    dataSource: { accountId, groupBy: 'vtag::环境', filterDimensions: [{ key: 'vtag::环境', values }] },
  });
  const untagged = { accountId, filterDimensions: [] };
  // Three cases: the renamed value alone, the same beside another value that must stay, and a
  // panel that doesn't mention the tag.
  const panels = JSON.stringify([tagged(['生产']), tagged(['生产', '测试']), { dataSource: untagged }]);
  const { dashboardSum } = await call('dashboards', { dashboard: { name: 'Live', desc: '', panels } });
  const sources = async () => {
    const { dashboard } = (await engine.call('GET', `/v1/qan/dashboards/${dashboardSum.id}`)).data;
    return JSON.parse(dashboard.panels).map(({ dataSource }: { dataSource: object }) => dataSource);
  };
  const budgets = async () =>
    (await engine.call('GET', '/v1/qan/budgets')).data.budgets.filter(({ name }: { name: string }) => name === 'Live');
  expect(await budgets()).toHaveLength(1);
  // The key is renamed first, so the value's rename has to find filters that already say
  // vtag::Stage.
  await call('vt/key/vt-environment', { desc: 'Stage' });
  await call('vt/key/vt-environment/value/vt-environment-1', { desc: 'Production' });
  expect((await budgets())[0].attributes.dimensions).toEqual([{ key: 'vtag::Stage', values: ['Production'] }]);
  const source = (values: string[]) => ({
    accountId,
    groupBy: 'vtag::Stage',
    filterDimensions: [{ key: 'vtag::Stage', values }],
  });
  expect(await sources()).toEqual([source(['Production']), source(['Production', '测试']), untagged]);

  const combos = { accountId: 'acc-ali-china', rbacAccessId: '', month: '', unitId: 'unassigned' };
  const free = async () =>
    (await call('domain/org-larkfield/ruleset/rules-org-larkfield/combos', combos)).unassigned as number;
  const unallocated = await free();
  // Shares are stored by row ids that go by the values. If they didn't move with the new name,
  // rows would lose their shares and the unallocated sum would change.
  await call('vt/key/vt-business/value/vt-business-1', { desc: 'Commerce' });
  expect(await free()).toBe(unallocated);
});
