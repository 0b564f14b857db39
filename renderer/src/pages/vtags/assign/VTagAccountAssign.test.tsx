import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ProvAccount } from '#common/accountRecords.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import type { VTagMappingGroup, VTagResourceRequest } from '#page/api/VtService.ts';
import { goOnFor } from '#page/components/changeInSteps.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { VTagAccountAssign } from './VTagAccountAssign.tsx';

vi.mock('#page/app/context/AuthContext.tsx', () => ({ useAuth: () => ({ user: null }) }));

const vTag = {
  keyId: 'team',
  key: 'Team',
  values: ['Shop', 'Data', 'Office'].map(value => ({ id: value, value })),
};
const groups = '/v1/qan/vt/mapping/groups';

beforeEach(async () => {
  queryClient.clear();
  // Narrower views are only for reading.
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1200);
  await i18n.changeLanguage('en');
});

/** An engine with two units, which writes groups into the bills when it is told to. */
function engineWith(stored: Partial<VTagMappingGroup>[]) {
  const state = {
    groups: stored,
    ready: Promise.resolve(),
    applied: true,
    refused: '',
    isAnswerLost: false,
  };
  const engine = fakeEngine(async ({ path, body }) => {
    const sent = body as Partial<VTagMappingGroup> & { id: string };
    if (path === `${groups}/update` && sent.valId === state.refused) return { status: 404 };
    if (path === `${groups}/update`) {
      const units = new Set(sent.mrns);
      const others = state.groups.map(group => ({ ...group, mrns: group.mrns?.filter(mrn => !units.has(mrn)) ?? [] }));
      const groupId = sent.id || `of ${sent.valId}`;
      state.groups = [...others.filter(group => group.groupId !== groupId && group.mrns.length), { ...sent, groupId }];
      return state.isAnswerLost ? { status: 503 } : success({ groupId });
    }
    if (path === groups) {
      await state.ready;
      const status = state.applied ? 'Applied' : 'Updating';
      return success({ list: state.groups.map(group => ({ status, ...group, accountId: 'shop' })) });
    }
    if (path === '/v1/qan/vt') return success({ list: [vTag] });
    if (path.endsWith('/bill/dims')) {
      return success({ groupDimList: [{ groupBy: 'tag', tags: [{ key: 'team', values: ['data'] }] }] });
    }
    if (path !== '/v1/qan/vt/resource/raw') return success({});
    const list = ['one', 'two'].map(mrn => {
      const valueId = state.groups.find(({ mrns }) => mrns?.includes(mrn))?.valId;
      const dimList = [{ groupBy: 'service', groupKey: { key: mrn, desc: '' } }];
      return { mrn, dimList, vTagList: valueId ? [{ keyId: 'team', valueId }] : [] };
    });
    // Other months have others.
    const { month, excludeTaggedKeyId } = body as VTagResourceRequest;
    const free = 4 - state.groups.length;
    return success({ list, total: month ? 2 : excludeTaggedKeyId ? free : 8, byDimList: true });
  });
  const written = () => engine.requests.filter(({ path }) => path === `${groups}/update`).map(({ body }) => body);
  return { state, written, calls: engine.calls };
}

function open(account: Partial<ProvAccount> = {}) {
  const onDirtyChange = vi.fn<(dirty: boolean) => void>();
  const ignore = () => {};
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <VTagAccountAssign
            vTag={vTag}
            keyIndex={0}
            account={{ id: 'shop', name: 'Web shop', type: 'AWS', ...account } as ProvAccount}
            month="2026-03"
            setMonth={ignore}
            unitMonth=""
            clearUnitMonth={ignore}
            onlyVal=""
            clearOnlyVal={ignore}
            onDirtyChange={onDirtyChange}
          />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  return onDirtyChange;
}

const method = () => screen.getByRole<HTMLButtonElement>('button', { name: /^Method/ });
const row = (name: string) => within(screen.getByText(name).closest('tr')!);

test('a unit that gets another value while its first is being saved keeps the last one, and is saved twice in turn', async () => {
  const { state, written } = engineWith([]);
  const loaded = Promise.withResolvers<void>();
  state.ready = loaded.promise;
  const onDirtyChange = open();
  // Until the groups are known, nobody can tell what another method would clear.
  expect(method().disabled).toBe(true);
  loaded.resolve();
  await screen.findByText('one');
  await waitFor(() => expect(method().disabled).toBe(false));

  state.applied = false;
  fireEvent.click(row('one').getByRole('button', { name: 'Unassigned' }));
  fireEvent.click(await screen.findByRole('button', { name: 'Data' }));
  expect(row('one').getByText('Data')).toBeTruthy();
  expect(onDirtyChange).toHaveBeenLastCalledWith(true);
  expect(method().disabled).toBe(true);

  fireEvent.click(screen.getByRole('button', { name: 'Select all' }));
  fireEvent.click(screen.getByRole('button', { name: 'Office' }));
  await waitFor(() => expect(written()).toHaveLength(1));
  state.applied = true;
  await waitFor(() => expect(written()).toHaveLength(2), { timeout: 5000 });
  expect(row('one').getByText('Office')).toBeTruthy();
  expect(written()).toMatchObject([
    { valId: 'Data', mrns: ['one'], units: [{ id: 'one' }] },
    { valId: 'Office', mrns: ['one', 'two'], overrideExisting: true, inline: true },
  ]);
  await waitFor(() => expect(onDirtyChange).toHaveBeenLastCalledWith(false), { timeout: 5000 });
  expect(row('two').getByText('Office')).toBeTruthy();
});

test('a value whose answer was lost is given once, and told when it is in the bills', async () => {
  const { state, written, calls } = engineWith([]);
  open();
  await screen.findByText('two');
  await waitFor(() => expect(method().disabled).toBe(false));
  Object.assign(state, { isAnswerLost: true, applied: false });
  fireEvent.click(row('two').getByRole('button', { name: 'Unassigned' }));
  fireEvent.click(await screen.findByRole('button', { name: 'Shop' }));
  await waitFor(() => expect(localStorage.getItem('changes.unfinished')).toContain('problem'));
  const reads = calls().length;
  goOnFor('');
  await waitFor(() => expect(calls().length).toBeGreaterThan(reads + 3), { timeout: 3000 });
  expect(screen.queryByText(/^Saved/)).toBeNull();
  state.applied = true;
  await screen.findByText(/^Saved/, undefined, { timeout: 3000 });
  expect(written()).toHaveLength(1);
});

const all = 'Select all 8 rows that match';

test.each([
  { was: 'Unassigned', by: 'its row', stored: [] },
  { was: 'Office', by: 'its row', stored: [{ groupId: 'old', valId: 'Office', mrns: ['one'] }] },
  { was: 'Unassigned', by: all, stored: [] },
])('a value that a colleague has given in place of $was is not replaced unseen by $by', async ({ was, by, stored }) => {
  const { state, written } = engineWith(stored);
  open();
  await screen.findByText('one');
  await waitFor(() => expect(method().disabled).toBe(false));
  state.groups = [{ groupId: 'theirs', valId: 'Shop', mrns: ['one'] }];
  if (by === all) {
    fireEvent.click(screen.getByRole('button', { name: 'Select all' }));
    fireEvent.click(await screen.findByText(all));
  } else fireEvent.click(row('one').getByRole('button', { name: was }));
  fireEvent.click(await screen.findByRole('button', { name: 'Data' }));
  await screen.findByText(/^This was changed/);
  await waitFor(() => expect(row('one').getByText('Shop')).toBeTruthy());
  expect(written()).toEqual([]);
});

test('a refresh shows what a colleague has given units, and how many are left', async () => {
  const { state } = engineWith([{ groupId: 'old', valId: 'Office', mrns: ['one'] }]);
  open();
  await screen.findByText('one');
  await waitFor(() => expect(method().disabled).toBe(false));
  expect(screen.getByRole('radio', { name: /^Unassigned\s*3$/ })).toBeTruthy();
  state.groups = [
    { groupId: 'theirs', valId: 'Shop', mrns: ['one'] },
    { groupId: 'more', valId: 'Data', mrns: ['two'] },
  ];
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await waitFor(() => expect(row('one').getByText('Shop')).toBeTruthy());
  await waitFor(() => expect(screen.getByRole('radio', { name: /^Unassigned\s*2$/ })).toBeTruthy());
});

test('a list that is come back to does not show the value of before', async () => {
  const { state } = engineWith([]);
  open();
  await screen.findByText('one');
  await waitFor(() => expect(method().disabled).toBe(false));
  fireEvent.click(screen.getByRole('radio', { name: /^Unassigned/ }));
  await waitFor(() => expect(row('one').getByRole<HTMLButtonElement>('button', { name: 'Unassigned' })).toBeTruthy());
  fireEvent.click(row('one').getByRole('button', { name: 'Unassigned' }));
  fireEvent.click(await screen.findByRole('button', { name: 'Shop' }));
  await screen.findByText(/^Saved/);
  state.ready = new Promise(() => {});
  fireEvent.click(screen.getByRole('radio', { name: /^All/ }));
  await waitFor(() => expect(screen.getByRole('radio', { name: /^All/ }).ariaChecked).toBe('true'));
  expect(row('one').getByText('Shop')).toBeTruthy();
});

test('a unit keeps its value when a colleague has deleted the one that it is given', async () => {
  const { state, written } = engineWith([{ groupId: 'g', valId: 'Shop', mrns: ['one', 'other'] }]);
  state.refused = 'Data';
  open();
  await screen.findByText('one');
  await waitFor(() => expect(method().disabled).toBe(false));
  fireEvent.click(row('one').getByRole('button', { name: 'Shop' }));
  fireEvent.click(await screen.findByRole('button', { name: 'Data' }));
  await waitFor(() => expect(written()).toHaveLength(3));
  expect(state.groups).toMatchObject([{ valId: 'Shop', mrns: ['other', 'one'] }]);
});

test('what failed on its way into the bills can be started again', async () => {
  const { calls } = engineWith([{ groupId: 'old', valId: 'Shop', mrns: ['one'], status: 'Failed', error: 'Locked' }]);
  open();
  fireEvent.click(await screen.findByRole('button', { name: 'Re-apply' }));
  await waitFor(() => expect(calls()).toContain(`POST ${groups}/restart`));
});

test('before values of all months are cleared, the user hears how many they are', async () => {
  const { calls } = engineWith([{ groupId: 'g', valId: 'Shop', mrns: ['one'] }]);
  open({ ext: { vtagKeyMode: { team: 'resource' } } });
  await screen.findByText('one');
  await waitFor(() => expect(method().disabled).toBe(false));
  fireEvent.click(method());
  fireEvent.click(screen.getByRole('button', { name: /^By dimension/ }));
  await screen.findByText(/clears the account's 5 assignments/);
  expect(calls().filter(call => call.startsWith('DELETE'))).toEqual([]);
});
