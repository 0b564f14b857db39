import { createMemoryRouter, RouterProvider } from 'react-router';
import type { ApiRequest } from '#bridge/api.ts';
import type { Combo, CombosRequest } from '../api/AllocationService.ts';
import { queryClient } from '../api/queryClient.ts';
import { AuthProvider } from '../app/context/AuthContext.tsx';
import { i18n } from '../config/i18n.ts';
import { fakeBridge } from '../dev/fakeBridge.ts';
import { AllocationOrgPage } from '../pages/allocation/AllocationOrgPage.tsx';
import { frame, median, painted } from './painted.ts';
import { idle, show } from './show.tsx';

const COMBINATIONS = 10_000;
const UNITS = 60;
const ROUNDS = 9;
/** Of a drag; a frame that takes half as long again as a usual one lets the next be missed. */
const MOVES = 60;
const FRAME_MS = 25;

const units = Array.from({ length: UNITS }, (_, index) => ({ id: `unit ${index}`, name: `/Unit ${index}` }));
const dims = ['service', 'region', 'account', 'chargeType', 'resourceType'];
const combos = Array.from({ length: COMBINATIONS }, (_, index): Combo => ({
  dimListId: `row ${index}`,
  dimList: dims.map(groupBy => ({ groupBy, groupKey: { key: `${groupBy} ${index}.`, desc: `of ${index % 90}` } })),
  unitMappingList: index % 4 ? [{ unitId: `unit ${index % UNITS}`, coverage: 1 }] : [],
}));
const free = combos.filter(({ unitMappingList }) => unitMappingList!.length === 0);

let answered = 0;

function answerOf({ path, body }: ApiRequest): unknown {
  if (path === '/v1/qan/domain') return { domainList: [{ id: 'org', name: 'Larkfield' }] };
  if (path === '/v1/qan/domain/org') return { domainDetail: { ruleset: [{ id: 'rules', name: 'Rules' }] } };
  if (path.endsWith('/unit')) return { tree: { id: 'org' }, list: units };
  if (!path.endsWith('/combos')) return {};
  const { unitId, sortBy, scope } = body as CombosRequest;
  const found = unitId === 'unassigned' ? free : sortBy === 'lastMonth' ? combos : combos.toReversed();
  const { page, pageSize } = scope.paginator;
  const counts = { count: COMBINATIONS, unassigned: free.length, total: found.length, groupBy: 'service' };
  const groupCounts = Object.fromEntries(combos.map(({ dimList }) => [dimList![0]!.groupKey.key, 1]));
  return { list: found.slice((page - 1) * pageSize, page * pageSize), ...counts, groupCounts };
}

const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
const press = (text: string) =>
  all('button')
    .find(each => each.textContent.trim() === text)!
    .click();
const shows = (text: string) => () => document.querySelector('tbody')?.textContent.includes(text) ?? false;

/** Moves the first cut of an open split by one percent in each frame; answers how many frames it wasn't drawn in. */
async function dragCut(): Promise<number> {
  const handle = all('[data-popover-content] .cursor-col-resize')[0]!;
  const { left, width } = handle.parentElement!.getBoundingClientRect();
  const move = (type: string, percent: number) =>
    new PointerEvent(type, { bubbles: true, shiftKey: true, clientX: left + (width * percent) / 100 });
  handle.dispatchEvent(move('pointerdown', 50));
  let missed = 0;
  let last = await frame();
  for (let percent = 20; percent < 20 + MOVES; percent++) {
    window.dispatchEvent(move('pointermove', percent));
    const now = await frame();
    if (now - last > FRAME_MS || handle.style.left !== `${percent}%`) missed += 1;
    last = now;
  }
  window.dispatchEvent(move('pointerup', 50));
  return missed;
}

/** Opens the editor of a large account anew in each round, filters and sorts it, and splits a row. */
async function editor() {
  const { qan } = fakeBridge({
    'workspace.list': [],
    'workspace.getActive': '',
    'api.request': async (request: ApiRequest) => {
      await new Promise(resolve => void setTimeout(resolve, 20));
      const text = JSON.stringify(answerOf(request));
      if (request.path.endsWith('/combos')) answered = performance.now();
      return { status: 200, data: { code: 0, data: JSON.parse(text) as unknown } };
    },
  });
  Object.assign(window, { qan });
  await i18n.changeLanguage('en');
  const times = { open: [] as number[], filter: [] as number[], sort: [] as number[], missed: [] as number[] };
  for (let round = 0; round <= ROUNDS; round++) {
    queryClient.clear();
    const router = createMemoryRouter([{ path: '/allocation/domain/:domainId', element: <AllocationOrgPage /> }], {
      initialEntries: ['/allocation/domain/org?account=shop::'],
    });
    const close = show(
      <AuthProvider>
        <RouterProvider router={router} />
      </AuthProvider>,
    );
    times.open.push((await painted(shows('service 1.'))) - answered);
    await idle();
    press('Service');
    times.sort.push((await painted(shows(`service ${COMBINATIONS - 1}.`))) - answered);
    await idle();
    all('[role=radio]')[1]!.click();
    times.filter.push((await painted(shows('service 4.'))) - answered);
    await idle();

    all('tbody td:last-child button')[0]!.click();
    await frame();
    press('Split across cost centers…');
    await painted(() => all('[data-popover-content] .cursor-col-resize').length > 0);
    times.missed.push(await dragCut());
    close();
  }
  // The first round loads and compiles what the others find.
  const of = (list: number[]) => median(list.slice(1));
  // Whatever else the machine does can only add to the missed frames.
  const missed = Math.min(...times.missed.slice(1));
  return { open: of(times.open), filter: of(times.filter), sort: of(times.sort), missed };
}

Object.assign(window, { benchmarks: { editor } });
