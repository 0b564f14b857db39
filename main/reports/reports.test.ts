/*
 * Tests the kept cost briefs, from opening through staleness to the watcher, and the reading of AI
 * notes. A real Reports works on a temporary folder and a fake engine that records what it is
 * asked. Tests steer both through shared objects that they change midway, then judge by the
 * recorded paths and the returned views.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { ReportParams } from '#bridge/reports.ts';
import { abill } from '#common/billFixtures.ts';
import type { BillIncludes } from '#common/billRecords.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import type { QanRequest } from './engineReads.ts';
import { generatePBillAi, generateUBillAi, parse } from './billAiNotes.ts';
import { keyOf } from './reportFiles.ts';
import { Reports } from './reports.ts';

beforeEach(() => {
  // Only Date is faked: the engine and the watcher test wait on real timeouts, which would hang
  // under fake ones. The date makes 2026-06 the current month, which is the one the watcher
  // builds.
  vi.useFakeTimers({ now: new Date('2026-06-10T12:00:00'), toFake: ['Date'] });
});
afterEach(() => void vi.useRealTimers());

interface Asked {
  path: string;
  body: {
    groupBy?: string;
    includes?: BillIncludes;
    timePeriod?: { start: string; end?: string };
  };
}

/** An engine with one bill a day. */
function engine() {
  const asked: Asked[] = [];
  // Read at each request, so a test can change it between calls. The field failing holds a part of
  // a path; empty means that nothing fails.
  const state = { syncAt: '2026-06-10T06:00:00Z', job: 'success', failing: '' };
  const request = (async (_method: string, path: string, body?: Asked['body']) => {
    // Recorded before the answer or failure, so a question that fails counts as asked too.
    asked.push({ path, body: body ?? {} });
    await new Promise(resolve => setTimeout(resolve));
    if (state.failing && path.includes(state.failing)) throw new Error('engine says no');
    if (path === '/v1/qan/prov/account') return { accountList: ['a1', 'a2', 'a3'].map(id => ({ id, name: id })) };
    if (path.startsWith('/v1/qan/job/')) return { latestBillsJob: { state: state.job, updatedAt: state.syncAt } };
    if (path.endsWith('/bills')) {
      const days = ['2026-05-01', '2026-06-01', '2026-06-02'].filter(day => day >= body!.timePeriod!.start);
      // Not every cost has a key; by a virtual tag there are groups only where the filters name it.
      const { groupBy, includes } = body!;
      // For a virtual tag the filters must name the tag's own key; without that the bills come
      // back with no groups and their costs would be missing from the brief.
      const isNamed = !isVtagGroupBy(groupBy) || includes!.dimensions.some(({ key }) => key === groupBy);
      const groups = isNamed ? [group(5), amounts(0)] : [];
      return { dataPlane: { bills: days.map(day => ({ ...abill(day, []), groups })) } };
    }
    if (path.endsWith('range-summary')) return { total: 1200, summaries: [resource(1), resource(2)] };
    // A new endpoint that Reports comes to need has to be answered above, or the brief fails here.
    throw new Error(`not asked for: ${path}`);
  }) as QanRequest;
  return { request, asked, askedOf: new Set<string>(), state };
}
const amounts = (total: number) => ({ payment: { curr: { total } }, invoice: { curr: { total } } });
const group = (total: number) => ({ groupKey: { key: 'Compute', desc: 'ec2' }, ...amounts(total) });
const resource = (id: number) => ({
  resourceId: `i-${id}`,
  serviceCode: 'ec2',
  chargeItems: [{ code: 'h', name: 'Hours', bill: amounts(1), usageSum: [{ unit: 'h', curr: 1 }] }],
});

/**
 * As they stand these describe a default view: a month, grouped by the default, in the native
 * currency. Changing toCurrency to EUR is enough to make it another one.
 */
const params = (fields: Partial<ReportParams> = {}): ReportParams => ({
  accountId: 'a1',
  period: '2026-06',
  groupBy: 'service',
  toCurrency: '',
  defaultGroupBy: 'service',
  ...fields,
});

function start() {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-reports-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const workspace = { id: 'local' };
  const notify = vi.fn();
  const fake = engine();
  const user = { isServed: Promise.resolve() };
  const reports = new Reports({
    // Notes the workspace when a question is really asked, not when the request function is handed
    // out.
    requestIn: id => (method, path, body) => {
      fake.askedOf.add(id);
      return fake.request(method, path, body);
    },
    folder,
    // Read through the object at each call, as is user.isServed below, so a test can switch
    // workspace or hold the engine busy after Reports was made.
    activeWorkspaceId: () => workspace.id,
    untilQuiet: () => user.isServed,
    notify,
  });
  // The spread copies references: asked must be emptied in place, since a new array would not be
  // the one the engine fills.
  return { ...fake, reports, workspace, user, notify, folder };
}

test('a brief is built once, with the dearest resources of both sides', async () => {
  const { reports, asked } = start();
  const first = await reports.open(params());
  expect(first).toMatchObject({ stale: false, meta: { isDefault: true, syncAt: '2026-06-10T06:00:00Z' } });
  // Two June bills with a group of 5 each make 10. The engine reports 1200 resources but lists
  // two, and the brief keeps both numbers.
  expect(first.overview).toMatchObject({
    totals: { curr: 10 },
    counts: { currResources: 2, prevResources: 2 },
    briefResourceCount: 1200,
  });
  const spans = asked.filter(({ path }) => path.endsWith('range-summary')).map(({ body }) => body.timePeriod);
  expect(spans).toEqual([
    { start: '2026-06-01', end: '2026-06-30' },
    { start: '2026-05-01', end: '2026-05-01' },
  ]);
  asked.length = 0;
  await reports.open(params());
  // The second opening takes its figures from the folder and asks only for the time of the last
  // sync.
  expect(asked.map(({ path }) => path)).toEqual(['/v1/qan/job/account-state?accountId=a1']);
});

test('after a new sync the default view is renewed, another one is offered a refresh', async () => {
  const { reports, state } = start();
  const other = params({ toCurrency: 'EUR' });
  await Promise.all([reports.open(params()), reports.open(other)]);
  state.syncAt = '2026-06-10T09:00:00Z';
  state.job = 'Running';
  // The sync time differs already, but while a job runs it doesn't count as newer.
  expect((await reports.open(other)).stale).toBe(false);
  state.job = 'success';
  expect(await reports.open(params())).toMatchObject({ stale: false, meta: { syncAt: state.syncAt } });
  // Still the old figures, with the newer time beside them; only the default view was rebuilt by
  // opening it.
  expect(await reports.open(other)).toMatchObject({ stale: true, latestSyncAt: state.syncAt });
  expect(await reports.refresh(other)).toMatchObject({ stale: false, meta: { syncAt: state.syncAt } });
  expect((await reports.open(other)).stale).toBe(false);
});

test('two tags whose names make the same folder never answer for each other; a rolling period moves on', async () => {
  const { reports } = start();
  // Longer than a folder name may get, so the cut is tested as well; before it, the two differ in
  // two Chinese characters each, which all turn into "_".
  const long = 'x'.repeat(500);
  const [team, project] = [params({ groupBy: `vtag::部门${long}` }), params({ groupBy: `vtag::项目${long}` })];
  // The premise of the test: with different keys the rest would prove nothing.
  expect(keyOf(team)).toBe(keyOf(project));
  await reports.open(team);
  const { meta, overview } = await reports.open(project);
  // The stored meta names the other tag, so it is no match and the brief is built anew in the same
  // folder.
  expect(meta.groupBy).toBe(project.groupBy);
  expect(overview.vtagAssignedTotal).toBe(10);

  const rolling = params({ period: 'last-7d' });
  expect((await reports.open(rolling)).meta.end).toBe('2026-06-10');
  vi.setSystemTime(new Date('2026-06-12T12:00:00'));
  // The sync time is unchanged; the period's end alone, moved from the 10th to the 12th, causes
  // the rebuild.
  expect((await reports.open(rolling)).meta.end).toBe('2026-06-12');
});

test("one workspace's figures never land in another's folder", async () => {
  const { reports, workspace, folder, askedOf } = start();
  const opening = reports.open(params());
  // By now open() has taken its workspace, which it does before its first await; the reads are
  // still under way.
  workspace.id = 'team';
  await opening;
  expect([[...askedOf], readdirSync(folder)]).toEqual([['local'], ['local']]);
});

test('the watcher waits for the user, builds what was synced and tells the windows; a failure ends its run', async () => {
  const { reports, asked, state, user, notify } = start();
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Accounts whose bills were asked for, each once and in order, whether or not the answer came.
  const built = () => [...new Set(asked.flatMap(({ path }) => /account\/(a\d)\/bills$/.exec(path)?.[1] ?? []))];
  const free = Promise.withResolvers<void>();
  user.isServed = free.promise;
  state.failing = 'account/a2/bills';
  const watching = reports.watch();
  // Gives the watcher a turn to go as far as it can, so that the empty list means it is waiting.
  await new Promise(resolve => setTimeout(resolve));
  expect(asked).toEqual([]);
  free.resolve();
  await watching;
  // a1 is built and announced, a2 fails with one warning, and a3 is not reached in this run.
  expect([built(), notify.mock.calls.length, warned.mock.calls.length]).toEqual([['a1', 'a2'], 1, 1]);

  state.failing = '';
  asked.length = 0;
  await reports.watch();
  // a1 was stored with the current sync time and is passed over; the two others are caught up.
  expect(built()).toEqual(['a2', 'a3']);
  asked.length = 0;
  await reports.watch();
  // One question for the account list and one for the sync time of each of the three accounts; no
  // bills.
  expect(asked).toHaveLength(4);
});

test('the watcher asks nothing until a workspace is open', async () => {
  const { reports, asked, workspace } = start();
  workspace.id = '';
  await reports.watch();
  expect(asked).toEqual([]);
});

test('notes on a bill are read from whatever the model wraps them in; the trend comes from the numbers', async () => {
  const answer = (fields: object) => async () =>
    `Here:\n\`\`\`json\n${JSON.stringify({ headline: 'Up', ...fields })}\n\`\`\` Done.`;
  const advice = ['', 'one', 'two', 'three'];
  const summary = { dailyAverage: 101, previousDailyAverage: 100 };
  // 101 against 100 counts as up, whatever the model says, and the advice that came with its
  // "anomaly" is dropped.
  expect(await generatePBillAi(summary, answer({ state: 'anomaly', advice }), 'en')).toMatchObject({
    state: 'up',
    advice: [],
  });
  // Half a percent more is still flat. Of the advice the blank entry goes, and two of the
  // remaining three stay.
  expect(await generateUBillAi({ ...summary, dailyAverage: 100.5 }, answer({ advice }), 'en')).toMatchObject({
    state: 'flat',
    advice: ['one', 'two'],
  });
  // A check with blank text and one that is null are left out rather than failing the whole
  // answer.
  expect(parse('{"checks":[{"service":"ec2","text":" "},null]}').checks).toEqual([]);
  await expect(generatePBillAi(summary, async () => ' ', 'en')).rejects.toThrow('the model returned nothing');
  await expect(generatePBillAi(summary, answer({ headline: ' ' }), 'en')).rejects.toThrow('returned no summary');
});
