/*
 * Drives OpenDashboard against an in-memory engine, to see that edits survive lost answers, two
 * open copies and a change of user. Each open() loads the one stored dashboard into an
 * OpenDashboard of its own. Tests edit, call store() directly instead of waiting for the autosave
 * timer, and then mostly check what the engine holds.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Dashboard } from '#page/api/DashboardService.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { unstored } from '#page/api/unstored.ts';
import { createNewPanel, type DashboardPanel, nextPanelId } from '../DashboardPanel.ts';
import { blankDashboard, parseDashboard, serializeDashboard } from '../parsedDashboard.ts';
import { updatePanels } from './editorState.ts';
import { OpenDashboard } from './OpenDashboard.ts';
import { unsavedDashboards } from './unsavedDashboards.ts';

const panel = (id: number, title: string) => ({ ...createNewPanel(id, []), title });

beforeEach(() => localStorage.clear());

/** An engine with one dashboard, which somebody has opened. */
async function start(panels: DashboardPanel[]) {
  const stored = serializeDashboard({ ...blankDashboard('Costs'), id: 'd1', panels });
  const engine = { stored, isAnswerLost: false, writes: 0 };
  fakeEngine(({ method, body }) => {
    if (method !== 'PUT') return success({ dashboard: engine.stored });
    // The write takes effect before the answer is chosen, so a lost answer is a 502 for a
    // dashboard that is stored.
    engine.writes += 1;
    engine.stored = (body as { dashboard: Dashboard }).dashboard;
    return engine.isAnswerLost ? { status: 502 } : success({});
  });
  const open = async () => {
    const dashboard = new OpenDashboard('', 'd1');
    await dashboard.load();
    const shown = () => dashboard.getState().parsed!.panels;
    const change = (edited: (panels: DashboardPanel[]) => DashboardPanel[]) => {
      dashboard.edit(updatePanels(edited(shown())));
      return dashboard.store();
    };
    return { dashboard, shown, change };
  };
  // Extends the very object that the handler above reads, so a flag set by a test changes the next
  // answer; a spread copy would not.
  return Object.assign(engine, {
    open,
    titles: () => parseDashboard(engine.stored).panels.map(({ id, title }) => `${id} ${title}`),
  });
}

const add = (title: string) => (panels: DashboardPanel[]) => [...panels, panel(nextPanelId(panels), title)];

test('a dashboard that is open twice keeps what was done to it in either place', async () => {
  const engine = await start([panel(1, 'Total'), panel(2, 'Shops')]);
  const [here, there] = [await engine.open(), await engine.open()];
  await here.change(([, shops]) => [shops!, panel(3, 'Regions')]);
  // This copy still knows only 1 and 2, so it also numbers its new panel 3. The write finds
  // Regions under 3, moves Teams to 4, and leaves Total removed because it was not changed here.
  await there.change(([total, shops]) => [total!, { ...shops!, title: 'Web shops' }, panel(3, 'Teams')]);
  expect(engine.titles()).toEqual(['2 Web shops', '3 Regions', '4 Teams']);
});

test('a new panel whose answer was lost is not added twice', async () => {
  const engine = await start([]);
  const { dashboard, change } = await engine.open();
  engine.isAnswerLost = true;
  await change(add('Total'));
  expect(dashboard.getState().problem).toBeInstanceOf(Error);
  engine.isAnswerLost = false;
  // The stored panel 1 equals the own one, so it keeps its number.
  await dashboard.store();
  expect([engine.writes, engine.titles()]).toEqual([2, ['1 Total']]);
});

test('a new dashboard whose answer was lost is not made twice', async () => {
  const made = new Map<string, Dashboard>();
  let isLost = true;
  fakeEngine(({ method, path, body }) => {
    const id = path.split('/')[4];
    if (method === 'PUT') made.set(id!, (body as { dashboard: Dashboard }).dashboard);
    if (method === 'POST') made.set(`d${made.size + 1}`, (body as { dashboard: Dashboard }).dashboard);
    if (method === 'POST' && isLost) return { status: 502 };
    return success(
      id ? { dashboard: made.get(id) } : { dashboards: [...made].map(([key, { name }]) => ({ id: key, name })) },
    );
  });
  const dashboard = new OpenDashboard('', 'new');
  dashboard.edit(state => ({ ...state, parsed: blankDashboard('Costs'), original: blankDashboard('Costs') }));
  dashboard.edit(updatePanels([panel(1, 'Total')]));
  await dashboard.store();
  isLost = false;
  dashboard.edit(updatePanels([panel(1, 'Total'), panel(2, 'Shops')]));
  // Finds d1 by the name and panels sent earlier and takes its id without another POST. Shops is
  // still unsaved then, and the last store() puts it.
  await dashboard.store();
  expect([made.size, dashboard.getState().id]).toEqual([1, 'd1']);
  await dashboard.store();
  expect(parseDashboard(made.get('d1')!).panels).toHaveLength(2);
});

test('what one user has left to store is not stored by the next', async () => {
  const engine = await start([]);
  const { dashboard, change } = await engine.open();
  const left = change(add('Total'));
  // store() awaits once before it writes, so this runs first: the write no longer finds the
  // dashboard among the unstored and returns, while the edit stays kept under its page.
  unstored.clear();
  await left;
  await dashboard.store();
  expect([engine.writes, Object.keys(unsavedDashboards())]).toEqual([0, [dashboard.page]]);
});
