import { MemoryRouter } from 'react-router';
import type { ApiRequest } from '#bridge/api.ts';
import type { ProvAccount } from '#common/accountRecords.ts';
import { queryClient } from '../api/queryClient.ts';
import type { VTagMappingGroup, VTagResourceRequest, VTagResourceRow } from '../api/VtService.ts';
import { AuthProvider } from '../app/context/AuthContext.tsx';
import { i18n } from '../config/i18n.ts';
import { fakeBridge } from '../dev/fakeBridge.ts';
import { VTagAccountAssign } from '../pages/vtags/assign/VTagAccountAssign.tsx';
import { frame, median, painted } from './painted.ts';
import { idle, show } from './show.tsx';

const UNITS = 5000;
/** So many of them a search finds. */
const FOUND = 300;
const ROUNDS = 9;

const vTag = { keyId: 'k', key: 'Team', values: ['Shop', 'Data', 'Office'].map(value => ({ id: value, value })) };
const dims = ['service', 'region', 'account', 'chargeType', 'resourceType'];
const units = Array.from({ length: UNITS }, (_, index): VTagResourceRow => ({
  mrn: `unit ${index}`,
  dimList: dims.map(groupBy => ({
    groupBy,
    groupKey: { key: `${groupBy} ${index}`, desc: index < FOUND ? 'few' : 'many' },
  })),
  lastMonth: '2026-03',
}));

let groups: VTagMappingGroup[] = [];
let answered = 0;
const asked: ApiRequest[] = [];

function answerOf({ path, body }: ApiRequest): unknown {
  if (path.endsWith('/groups/update')) {
    const group = body as VTagMappingGroup & { id: string };
    const groupId = group.id || group.valId;
    groups = [...groups.filter(other => other.groupId !== groupId), { ...group, groupId, status: 'Applied' }];
    return { groupId };
  }
  if (path.endsWith('/mapping/groups')) return { list: groups };
  if (!path.endsWith('/resource/raw')) return {};
  const { scope, search, excludeTaggedKeyId } = body as VTagResourceRequest;
  const values = new Map(groups.flatMap(({ mrns, valId }) => (mrns ?? []).map(mrn => [mrn, valId] as const)));
  const found = units.filter(
    ({ mrn, dimList }) =>
      (!search || dimList![0]!.groupKey.desc === search) && !(excludeTaggedKeyId && values.has(mrn)),
  );
  const { page, pageSize } = scope.paginator;
  const list = found.slice((page - 1) * pageSize, page * pageSize).map(unit => {
    const valueId = values.get(unit.mrn);
    return { ...unit, vTagList: valueId ? [{ keyId: 'k', valueId }] : [] };
  });
  return { list, total: found.length, byDimList: true, sameDims: [] };
}

const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
const button = (name: string) =>
  all('button').find(each => each.ariaLabel === name || each.textContent.trim() === name)!;
const table = () => document.querySelector('tbody')?.textContent ?? '';

/** Turns pages, searches, filters and gives values in an account of many units. */
async function assign() {
  const { qan } = fakeBridge({
    'workspace.list': [],
    'workspace.getActive': '',
    'api.request': async (request: ApiRequest) => {
      asked.push(request);
      await new Promise(resolve => void setTimeout(resolve, 20));
      const text = JSON.stringify(answerOf(request));
      if ((request.body as VTagResourceRequest | undefined)?.scope?.paginator.pageSize === 20)
        answered = performance.now();
      return { status: 200, data: { code: 0, data: JSON.parse(text) as unknown } };
    },
  });
  Object.assign(window, { qan });
  await i18n.changeLanguage('en');
  const times = { page: [] as number[], search: [] as number[], filter: [] as number[], value: [] as number[] };
  const writes: number[] = [];
  const ignore = () => {};
  for (let round = 0; round <= ROUNDS; round++) {
    queryClient.clear();
    groups = [];
    const close = show(
      <MemoryRouter>
        <AuthProvider>
          <VTagAccountAssign
            vTag={vTag}
            keyIndex={0}
            account={{ id: 'a1', name: 'Shop', type: 'AWS' } as ProvAccount}
            month="2026-03"
            setMonth={ignore}
            unitMonth=""
            clearUnitMonth={ignore}
            onlyVal=""
            clearOnlyVal={ignore}
            onDirtyChange={ignore}
          />
        </AuthProvider>
      </MemoryRouter>,
    );
    await painted(() => table().includes('service 0'));
    await idle();

    button('Next page').click();
    times.page.push((await painted(() => table().includes('service 20'))) - answered);
    await idle();
    all('[role=radio]')[1]!.click();
    times.filter.push((await painted(() => table().includes('service 0'))) - answered);
    await idle();

    const field = document.querySelector('input')!;
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(field, 'few');
    field.dispatchEvent(new Event('input', { bubbles: true }));
    const found = () => all('[role=radio]')[1]!.textContent.includes(String(FOUND));
    times.search.push((await painted(found)) - answered);
    await idle();

    asked.length = 0;
    button('Select all').click();
    await painted(() => document.body.textContent.includes(`Select all ${FOUND}`));
    button(`Select all ${FOUND} rows that match`).click();
    await frame();
    const whole = () =>
      asked.filter(({ body }) => (body as VTagResourceRequest | undefined)?.scope?.paginator.pageSize === FOUND);
    const pressed = performance.now();
    all('.shadow-float button')[0]!.click();
    // It shows as soon as the engine has told which units match.
    times.value.push((await painted(() => table().includes('Shop'))) - pressed);
    while (!document.body.textContent.includes(`Saved ${FOUND} changes`)) await frame();
    await idle();
    writes.push(whole().length, asked.filter(({ path }) => path.endsWith('/groups/update')).length);
    close();
  }
  // The first round loads and compiles what the others find.
  const of = (list: number[]) => median(list.slice(1));
  return {
    page: of(times.page),
    search: of(times.search),
    filter: of(times.filter),
    value: of(times.value),
    requests: Math.max(...writes),
  };
}

Object.assign(window, { benchmarks: { assign } });
