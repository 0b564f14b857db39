import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AllocationOrgPage } from './AllocationOrgPage.tsx';
import { AllocationPage } from './AllocationPage.tsx';

vi.mock('#page/app/context/AuthContext.tsx', () => ({ useAuth: () => ({ user: null }) }));

beforeEach(async () => {
  queryClient.clear();
  localStorage.clear();
  localStorage.setItem('allocation.tree.folded', '0');
  // Narrower editors are only for reading.
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1200);
  vi.stubGlobal('matchMedia', () => ({ matches: true, addEventListener: () => {}, removeEventListener: () => {} }));
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 18, 9) });
  await i18n.changeLanguage('en');
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  };
});

const units = ['/', '/Fin', '/Ops'].map(name => ({ id: `unit${name}`, name }));
const tree = { id: 'org', children: units.slice(1).map(({ id, name }) => ({ id, shortName: name.slice(1) })) };
const refusal = { status: 409, data: { code: 9, error: { message: 'The books are closed' } } };
const rules = '/v1/qan/domain/org/ruleset/rules';

/** An organisation with one account, whose three rows nobody bears; `fails` names what can't be read. */
function open(address: string, { fails = '', months = [] as unknown[], coverage = [] as unknown[] } = {}) {
  const state = { fails, months, domains: ['org', 'next'], total: 3, answers: Promise.resolve() };
  const shares: Record<string, unknown[]> = {};
  const engine = fakeEngine(async ({ method, path, body }) => {
    if (state.fails && path.endsWith(state.fails)) return refusal;
    if (path === '/v1/qan/domain')
      return success({ domainList: state.domains.map(id => ({ id, name: `Name of ${id}` })) });
    if (method === 'DELETE') state.domains = state.domains.filter(id => !path.endsWith(id));
    if (/^\/v1\/qan\/domain\/\w+$/.test(path)) {
      return success({ domainDetail: { domainName: 'Larkfield', ruleset: [{ id: 'rules', name: 'Rules' }] } });
    }
    if (path.endsWith('/unit')) return success({ tree, list: units });
    if (path.startsWith('/v1/qan/prov/bill/status')) {
      const statusList = ['shop', 'games'].map(id => ({
        accountId: id,
        accountName: `The ${id}`,
        accountType: 'AlibabaCloud',
      }));
      return success({ statusList });
    }
    if (path.startsWith(`${rules}/accounts`))
      return success({ list: [{ accountId: 'shop', rbacAccessId: '', mode: 'dim' }] });
    if (path.startsWith(`${rules}/months/coverage`)) return success({ list: coverage });
    if (path === `${rules}/months`) return success({ list: state.months });
    if (path === `${rules}/combos/set`) {
      const { dimListIds = ['one', 'two', 'three'], units: given } = body as {
        dimListIds?: string[];
        units: unknown[];
      };
      for (const id of dimListIds) shares[id] = given;
    }
    if (method === 'POST' && path.endsWith('/unit')) await state.answers;
    if (path !== `${rules}/combos`) return success({});
    await state.answers;
    const list = ['one', 'two'].map(id => ({
      dimListId: id,
      dimList: [{ groupBy: 'service', groupKey: { key: 'Compute', desc: id } }],
      unitMappingList: shares[id] ?? [],
    }));
    return success({
      list,
      count: 3,
      unassigned: 3,
      total: state.total,
      groupBy: 'service',
      groupCounts: { Compute: 3 },
    });
  });
  const router = createMemoryRouter(
    [
      { path: '/allocation', element: <AllocationPage /> },
      { path: '/allocation/domain/:domainId', element: <AllocationOrgPage /> },
    ],
    { initialEntries: [`/allocation/domain/org${address}`] },
  );
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <RouterProvider router={router} />
      </ToastProvider>
    </QueryClientProvider>,
  );
  const saved = () => engine.requests.filter(({ path }) => path === `${rules}/combos/set`).map(({ body }) => body);
  const here = () => router.state.location.pathname + decodeURIComponent(router.state.location.search);
  return { ...engine, state, saved, here };
}

const cell = (row: string) => within(screen.getByText(row).closest('tr')!).getAllByRole('button').at(-1)!;

test('all matching rows are saved with one request, whatever the page shows of them', async () => {
  const { saved } = open('?account=shop::');
  fireEvent.click(await screen.findByRole('radio', { name: /Unallocated/ }));
  fireEvent.click(await screen.findByRole('button', { name: 'Select all' }));
  fireEvent.click(await screen.findByRole('button', { name: 'Select all 3 rows that match' }));
  fireEvent.click(within(screen.getByText('Set to').parentElement!).getByRole('button', { name: 'Ops' }));
  await screen.findByText('Saved 3 rows');
  expect(saved()).toEqual([
    {
      accountId: 'shop',
      rbacAccessId: '',
      month: '',
      all: true,
      filter: { search: '', unitId: 'unassigned', includes: { dimensions: [] } },
      units: [{ unitId: 'unit/Ops', coverage: 1 }],
    },
  ]);
});

test('all rows that match are saved only as long as they are as many as was said', async () => {
  const { state, saved } = open('?account=shop::');
  await screen.findByText('one');
  fireEvent.click(screen.getByRole('button', { name: 'Select all' }));
  fireEvent.click(await screen.findByRole('button', { name: 'Select all 3 rows that match' }));
  state.total = 5;
  fireEvent.click(within(screen.getByText('Set to').parentElement!).getByRole('button', { name: 'Ops' }));
  await screen.findByText('Not saved: 5 rows match now. Check them and choose again.');
  expect(saved()).toEqual([]);
});

test('the next cell opens as the last one closes, and gives its whole group to a cost centre', async () => {
  const user = userEvent.setup();
  const { saved } = open('?account=shop::');
  await screen.findByText('one');
  await user.click(cell('one'));
  await user.click(cell('two'));
  await new Promise(resolve => setTimeout(resolve, 50));
  expect([cell('one'), cell('two')].map(button => button.ariaExpanded)).toEqual(['false', 'true']);
  await user.click(screen.getByRole('radio', { name: 'All 3 Compute rows' }));
  await user.click(screen.getByRole('button', { name: /^Fin/ }));
  await screen.findByText('Saved 3 rows');
  expect(saved()).toMatchObject([{ match: { service: 'Compute' }, units: [{ unitId: 'unit/Fin', coverage: 1 }] }]);
});

test.each(['All 3 Compute rows', 'Select all 3 rows that match'])(
  '“%s” gives nothing away when a colleague has given away a row on show',
  async choice => {
    const { saved } = open('?account=shop::');
    await screen.findByText('one');
    const theirs = { dimListIds: ['one'], units: [{ unitId: 'unit/Ops', coverage: 1 }] };
    await window.qan.api.request({ method: 'POST', path: `${rules}/combos/set`, body: theirs });
    fireEvent.click(choice.startsWith('All') ? cell('one') : screen.getByRole('button', { name: 'Select all' }));
    fireEvent.click(await screen.findByText(choice));
    fireEvent.click(screen.getByRole('button', { name: /^Fin/ }));
    await screen.findByText(/^This was changed/);
    expect(saved()).toEqual([theirs]);
  },
);

test('a refused change leaves the row as it is and tells why', async () => {
  const { state } = open('?account=shop::');
  await screen.findByText('one');
  state.fails = '/combos/set';
  fireEvent.click(cell('one'));
  fireEvent.click(screen.getByRole('button', { name: /^Fin/ }));
  await screen.findByText('The books are closed');
  expect(cell('one').textContent).toBe('Unallocated');
});

test('rows that can not be read again stay, and say so', async () => {
  const { state } = open('?account=shop::');
  await screen.findByText('one');
  state.fails = '/combos';
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await screen.findByText('The books are closed');
  expect(screen.getByText('one')).toBeTruthy();
});

test('an edit of a month is refused once the month no longer has the split that it shows', async () => {
  const [own, general] = [true, false].map(custom => ({ month: '2026-02', custom, locked: false }));
  const { state, saved } = open('?account=shop::&month=2026-02', { months: [own] });
  await screen.findByText('one');
  const uses = (name: string) => screen.getByRole('button', { name, pressed: true });
  uses('Its own split');
  state.months = [general];
  fireEvent.click(cell('one'));
  fireEvent.click(screen.getByRole('button', { name: /^Fin/ }));
  await screen.findByText('Not saved: 2026-02 now uses a different allocation');
  expect(saved()).toEqual([]);
  await waitFor(() => uses('General allocation'));
});

test('while another list is on its way, the rows of the one before can be neither ticked nor changed', async () => {
  const { state } = open('?account=shop::');
  await screen.findByText('one');
  const { promise, resolve } = Promise.withResolvers<void>();
  state.answers = promise;
  fireEvent.click(screen.getByRole('radio', { name: /Unallocated/ }));
  const all = screen.getByRole('button', { name: 'Select all' });
  await waitFor(() => expect(all.ariaDisabled).toBe('true'));
  fireEvent.click(all);
  fireEvent.click(cell('one'));
  resolve();
  await waitFor(() => expect(all.ariaDisabled).toBeNull());
  expect([all.ariaPressed, cell('one').ariaExpanded]).toEqual(['false', 'false']);
  expect(screen.queryByText('Set to')).toBeNull();
});

test('a new cost centre that was cancelled while it was made takes no row', async () => {
  const { state, saved, calls } = open('?account=shop::');
  await screen.findByText('one');
  const { promise, resolve } = Promise.withResolvers<void>();
  state.answers = promise;
  fireEvent.click(cell('one'));
  fireEvent.click(screen.getByRole('button', { name: 'New cost center' }));
  const field = screen.getByRole('textbox', { name: 'New cost center' });
  fireEvent.change(field, { target: { value: 'Ops' } });
  fireEvent.keyDown(field, { key: 'Enter' });
  fireEvent.keyDown(field, { key: 'Escape' });
  resolve();
  await waitFor(() => expect(calls().filter(call => call.endsWith('/org/unit')).length).toBeGreaterThan(2));
  await new Promise(done => setTimeout(done, 50));
  expect(saved()).toEqual([]);
});

test('a locked month is only for reading', async () => {
  open('?account=shop::&month=2026-02', { months: [{ month: '2026-02', custom: false, locked: true }] });
  await screen.findByText('one');
  expect(screen.queryByRole('button', { name: 'Select all' })).toBeNull();
  expect(within(screen.getByText('one').closest('tr')!).queryAllByRole('button')).toEqual([]);
});

test.each(['/unit', '/months', '/accounts?month='])('without %s nothing is offered to be changed', async fails => {
  const { state } = open('?account=shop::', { fails });
  const [retry] = await waitFor(() => {
    const found = within(screen.getByRole('navigation', { name: '' }).parentElement!).getAllByRole('button', {
      name: 'Retry',
    });
    expect(found).toHaveLength(1);
    return found;
  });
  expect(screen.queryByText('Allocate to')).toBeNull();
  state.fails = '';
  fireEvent.click(retry!);
  await screen.findByText('one');
});

test('accounts that may belong to the organisation already are not offered to join it', async () => {
  const { state } = open('', { fails: '/accounts?month=' });
  const join = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Add account' });
  fireEvent.click(await screen.findByRole('button', { name: 'Retry' }));
  expect(join().disabled).toBe(true);
  expect(screen.queryByText('No cloud accounts yet')).toBeNull();
  state.fails = '';
  fireEvent.click(await screen.findByRole('button', { name: 'Retry' }));
  await waitFor(() => expect(join().disabled).toBe(false));
  fireEvent.click(join());
  expect(await screen.findByText('The games')).toBeTruthy();
  expect(screen.getAllByText('The shop')).toHaveLength(1);
});

test('an account is found by the name of its provider, as the page writes it', async () => {
  open('');
  await screen.findByText('The shop');
  fireEvent.click(screen.getByRole('button', { name: 'Add account' }));
  fireEvent.change(await screen.findByPlaceholderText('Search account / provider…'), {
    target: { value: 'alibaba cloud' },
  });
  expect(screen.getByText('The games')).toBeTruthy();
});

test('a refresh that brings only a part says so', async () => {
  const { state } = open('');
  await screen.findByText('The shop');
  state.fails = '/months';
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await screen.findByText('Refresh failed');
  expect(screen.queryByText('Refreshed')).toBeNull();
});

test.each([
  { address: '', counted: '0.00%' },
  { address: '?unit=unit/Fin', counted: '3' },
])(
  'rows behind "$address" that could not be counted are told of, and asked for again',
  async ({ address, counted }) => {
    const { state } = open(address, { fails: '/combos' });
    await screen.findByText('The books are closed');
    state.fails = '';
    fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
    await screen.findByText(counted);
    expect(screen.queryByText('The books are closed')).toBeNull();
  },
);

test('the coverage of a year is asked for once, and its cells lead to their month', async () => {
  const record = (month: string, unassigned: number) => {
    const counts = { status: 'ok', count: 10_000, unassigned };
    return { month, ...counts, accounts: [{ accountId: 'shop', rbacAccessId: '', ...counts }] };
  };
  const coverage = [record('2025-12', 10_000), record('2026-01', 9960), record('2026-02', 1), record('2026-03', 0)];
  const { requests, here } = open('?tab=trend', { coverage });
  const cells = await screen.findAllByRole('button', { name: /rows\)$/ });
  expect(cells.map(({ textContent }) => textContent)).toEqual(['0%', '<1%', '99%', '']);
  const asked = requests.filter(({ path }) => path.includes('/coverage')).map(({ path }) => path.split('?')[1]);
  expect(asked).toEqual(['year=2025&includeAccounts=true', 'year=2026&includeAccounts=true']);
  fireEvent.click(cells[1]!);
  await waitFor(() => expect(here()).toBe('/allocation/domain/org?tab=trend&account=shop::&month=2026-01'));
});

test('from a deleted organisation the way leads to the next one', async () => {
  const { here } = open('');
  fireEvent.click((await screen.findAllByRole('button', { name: 'Delete organization' }))[0]!);
  fireEvent.click(screen.getByRole('button', { name: 'Delete' }));
  await waitFor(() => expect(here()).toBe('/allocation/domain/next'));
});

test('a ruleset that is gone leaves the address', async () => {
  const { here } = open('?ruleset=old&unit=unit/Fin');
  await waitFor(() => expect(here()).toBe('/allocation/domain/org?unit=unit/Fin'));
});
