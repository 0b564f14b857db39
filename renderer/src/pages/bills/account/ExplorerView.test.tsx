import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react';
import { StrictMode } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, group } from '#common/billFixtures.ts';
import type { BillQuery } from '#common/billRequests.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { KeptChoices } from '#page/components/KeptChoices.tsx';
import { KeptTables } from '#page/components/table/KeptTables.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { useCurrentPageScope } from '#page/app/context/agent/currentPageScope.ts';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { AccountBillsPage } from './AccountBillsPage.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 5, 10, 9) });
  return () => void vi.useRealTimers();
});

/** Accounts are of the type that their id names, billed in yen, and grouped by service unless told otherwise. */
function open(address: string, workspace?: 'local' | 'remote') {
  const engine = { busy: false, tags: [{ keyId: 'vt', key: 'team', values: [{ id: 'v1', value: 'shop' }] }] };
  const fake = fakeEngine(({ path, body }) => {
    if (engine.busy) return { status: 500, data: { code: 1, error: { message: 'The engine is busy' } } };
    const accountOf = (type: string) => {
      return { id: type, name: `${type} shop`, type, currency: 'EUR', defaultGroupBy: 'service' };
    };
    if (path.endsWith('/prov/account')) return success({ accountList: ['AWS', 'GCP'].map(accountOf) });
    const [, type = ''] = /\/account\/(\w+)/.exec(path) ?? [];
    if (path.endsWith(`/account/${type}`)) return success({ account: accountOf(type) });
    if (path.includes('/bill/status')) return success({ status: { currency: 'JPY' } });
    if (path.includes('currenc')) return success({ dataPlane: { currencies: ['EUR', 'JPY'] } });
    if (path.endsWith('/webhook'))
      return success({ webhookList: [{ id: 'w1', name: 'Finance', type: 'slack', enabled: true }] });
    if (path.endsWith('/vt')) return success({ list: engine.tags });
    if (!path.endsWith('/bills')) return success({});
    const { timePeriod, groupBy, toCurrency: currency } = body as BillQuery;
    const key = groupBy.startsWith('vtag::') ? 'N/A' : `any ${groupBy}`;
    return success({ dataPlane: { bills: [abill(timePeriod.start, [group(key, 5)], { type, currency })] } });
  }, workspace);
  const router = createMemoryRouter([{ path: '/bills/account/:accountId', element: <AccountBillsPage /> }], {
    initialEntries: [address],
  });
  render(
    <StrictMode>
      <QueryClientProvider client={queryClient}>
        <ToastProvider>
          <WorkspaceProvider>
            <KeptChoices>
              <KeptTables>
                <RouterProvider router={router} />
              </KeptTables>
            </KeptChoices>
          </WorkspaceProvider>
        </ToastProvider>
      </QueryClientProvider>
    </StrictMode>,
  );
  return { ...fake, router, engine };
}

test('grouping and filters stand in the address, so that a look at another view keeps them', async () => {
  const { requests, router } = open('/bills/account/AWS?tab=explorer&month=2024-05&groupBy=region');
  await screen.findByText('any region');
  const dims = [{ key: 'service', values: ['ECS', 'OSS'] }];
  await act(() => router.navigate(`${router.state.location.search}&dims=${encodeURIComponent(JSON.stringify(dims))}`));
  const filtered = () =>
    requests.filter(({ path }) => path.endsWith('/AWS/bills')).map(({ body }) => body as BillQuery);
  await waitFor(() => expect(filtered().at(-1)).toMatchObject({ groupBy: 'region', includes: { dimensions: dims } }));
  fireEvent.click(await screen.findByRole('button', { name: 'Clear all' }));
  await waitFor(() => expect(router.state.location.search).toBe('?tab=explorer&month=2024-05&groupBy=region'));
});

test('other months, and ranges of them, are drawn in the chosen chart', async () => {
  const { router } = open('/bills/account/AWS?tab=explorer&month=2024-05');
  fireEvent.click(await screen.findByRole('button', { name: 'Pie chart' }));
  for (const period of ['month=2024-04', 'period=2024-Q1']) {
    await act(() => router.navigate(`/bills/account/AWS?tab=explorer&${period}`));
    await screen.findByRole('button', { name: 'Pie chart', pressed: true });
  }
});

test('the search in the table stays for other months, and ranges of them, but not for another grouping', async () => {
  const { router } = open('/bills/account/AWS?tab=explorer&month=2024-05');
  const field = () => screen.findByRole<HTMLInputElement>('textbox', { name: /^Search/ });
  fireEvent.change(await field(), { target: { value: 'any' } });
  for (const [period, value] of [
    ['month=2024-04', 'any'],
    ['period=2024-Q1', 'any'],
    ['month=2024-04&groupBy=region', ''],
  ]) {
    await act(() => router.navigate(`/bills/account/AWS?tab=explorer&${period}`));
    await waitFor(async () => expect((await field()).value).toBe(value));
  }
});

test('a range of amounts stays for other months, but not in another currency', async () => {
  const { router } = open('/bills/account/AWS?tab=explorer&month=2024-05');
  await screen.findByText('any service');
  fireEvent.click(screen.getAllByRole('button', { name: 'Filter' }).at(-1)!);
  fireEvent.click(await screen.findByRole('button', { name: 'Payment' }));
  fireEvent.change(await screen.findByRole('textbox', { name: 'Min' }), { target: { value: '1000' } });
  for (const [shown, text] of [
    ['month=2024-04', 'No matching results'],
    ['month=2024-04&currency=EUR', 'any service'],
  ] as const) {
    await act(() => router.navigate(`/bills/account/AWS?tab=explorer&${shown}`));
    await waitFor(() => expect(queryClient.isFetching()).toBe(0));
    expect(await screen.findByText(text)).toBeTruthy();
  }
});

test('a bill is shown in the currency that its status names', async () => {
  const { requests } = open('/bills/account/AWS?tab=explorer&month=2024-05');
  await screen.findByText('any service');
  const last = requests.findLast(({ path }) => path.endsWith('/AWS/bills'));
  expect(last?.body).toMatchObject({
    toCurrency: 'JPY',
    skipRows: true,
    timePeriod: { start: '2024-05', end: '2024-05' },
  });
});

test.each([
  { type: 'AWS', month: '2024-06', anomalies: true, forecast: true },
  { type: 'AWS', month: '2024-05', anomalies: true, forecast: false },
  { type: 'Linode', month: '2024-06', anomalies: false, forecast: false },
])('$type in $month: daily anomalies $anomalies, forecast $forecast', async ({ type, month, anomalies, forecast }) => {
  const { requests } = open(`/bills/account/${type}?tab=explorer&month=${month}`);
  await screen.findByText('any service');
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  const daily = requests.filter(({ body }) => (body as BillQuery | undefined)?.granularity === 'daily');
  const asks = (end: string) => daily.some(({ path }) => path.endsWith(end));
  expect({ anomalies: asks('/bills/anomaly'), forecast: asks('/bills') }).toEqual({ anomalies, forecast });
  expect(screen.queryByText('No anomalies detected this month') !== null).toBe(anomalies);
});

test('under a grant every question carries it', async () => {
  const { requests } = open('/bills/account/AWS?tab=explorer&month=2024-06&grant=g1');
  await screen.findByText('any service');
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  const bare = requests.filter(({ headers }) => headers?.['X-Rbac-Access-ID'] !== 'g1').map(({ path }) => path);
  // These belong to the reader, not to the account.
  expect(bare.filter(path => path.includes('/account/'))).toEqual([]);
});

test.each([
  { period: '2024-05-03', shows: 'Monthly bills only' },
  { period: '2024-04-15~2024-05-10', shows: 'Monthly bills only' },
  { period: '2024-03-01~2024-05-31', asks: 'monthly' },
])('a provider without daily costs, asked for $period, never shows a sum of zero', async ({ period, shows, asks }) => {
  const { requests } = open(`/bills/account/Linode?tab=explorer&period=${period}`);
  await screen.findByText(shows ?? 'any service');
  if (!asks) return;
  const spans = requests.filter(({ path }) => path.endsWith('/Linode/bills')).map(({ body }) => body as BillQuery);
  expect(new Set(spans.map(({ granularity }) => granularity))).toEqual(new Set([asks]));
});

test("after a change of language a virtual tag's unassigned group still opens", async () => {
  const { requests } = open('/bills/account/AWS?tab=explorer&month=2024-05&groupBy=vtag::team');
  await screen.findByText('Unassigned');
  await act(() => i18n.changeLanguage('zh'));
  fireEvent.click(await screen.findByText('未分配'));
  await waitFor(() => expect(requests.some(({ path }) => path.endsWith('/bill/dims'))).toBe(true));
  expect(JSON.stringify(requests)).not.toMatch(/Unassigned|未分配/);
});

test.each([
  { groupBy: 'vtag::team', shows: 'Unassigned' },
  // Renamed or deleted since: its bill would tell that all costs had lost their values.
  { groupBy: 'vtag::squad', shows: 'any service' },
  { groupBy: 'vtag::squad&grant=g1', shows: 'Unassigned' },
])('a bill asked for by $groupBy shows "$shows"', async ({ groupBy, shows }) => {
  open(`/bills/account/AWS?tab=explorer&month=2024-05&groupBy=${groupBy}`);
  await screen.findByText(shows);
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(screen.getByText(shows)).toBeTruthy();
});

test('a filter by a deleted virtual tag is told in place of a bill of zero', async () => {
  const dims = encodeURIComponent(JSON.stringify([{ key: 'vtag::team', values: ['shop', 'N/A'] }]));
  const { engine, router } = open(`/bills/account/AWS?tab=explorer&month=2024-05&dims=${dims}`);
  await screen.findByRole('button', { name: 'team：shop、N/A' });
  await screen.findByText('any service');
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  engine.tags = [{ keyId: 'vt', key: 'team', values: [] }];
  await act(() => queryClient.invalidateQueries({ queryKey: ['vt'] }));
  await screen.findByText('This was changed or deleted in the meantime');
  expect(screen.queryByText('any service')).toBeNull();
  fireEvent.click(screen.getAllByRole('button', { name: 'Remove filter' }).at(-1)!);
  await screen.findByText('any service');
  expect(new URLSearchParams(router.state.location.search).get('dims')).toBe(
    JSON.stringify([{ key: 'vtag::team', values: ['N/A'] }]),
  );
});

test('a refresh that fails says so and leaves the bill as it was', async () => {
  const { engine } = open('/bills/account/AWS?tab=explorer&month=2024-05');
  await screen.findByText('any service');
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  engine.busy = true;
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await screen.findByText('The bill could not be refreshed');
  expect(screen.getByText('The engine is busy')).toBeTruthy();
  expect(screen.getByText('any service')).toBeTruthy();
});

test('a refresh reads once more all that must agree with the bill', async () => {
  const { calls } = open('/bills/account/AWS?tab=explorer&month=2024-05');
  fireEvent.click(await screen.findByText('any service'));
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  const before = calls().length;
  vi.setSystemTime(Date.now() + 1000);
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await screen.findByText('Bill refreshed');
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  const asked = calls().slice(before);
  const own = ['/bills', '/bills/anomaly', '/balance', '/bill/dims', '/list-resource-bill-range-summary'];
  expect(own.filter(end => !asked.some(call => call.split('?')[0]!.endsWith(`/AWS${end}`)))).toEqual([]);
  expect(asked.filter(call => call.endsWith('/AWS/bills'))).toHaveLength(1);
});

test('the agent knows what is shown, be it one month or a range, and nothing that was left', async () => {
  const { router } = open('/bills/account/AWS?tab=explorer&month=2024-05');
  const scopeOf = (search: string) =>
    renderHook(() => useCurrentPageScope(`:/bills/account/AWS${search}`)).result.current?.period;
  await screen.findByText('any service');
  expect(scopeOf('?tab=explorer&month=2024-05')).toBe('2024-05');

  await act(() => router.navigate('/bills/account/AWS?tab=explorer&period=2024-Q1'));
  await screen.findByText('By period');
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(scopeOf(router.state.location.search)).toBe('2024-01-01 ~ 2024-03-31');
  expect(scopeOf('?tab=explorer&month=2024-05')).toBeUndefined();
});

test.each([
  { workspace: 'remote', grant: '', offered: true },
  { workspace: 'remote', grant: '&grant=ra1', offered: false },
  { workspace: 'local', grant: '', offered: false },
] as const)('an account of a $workspace workspace, seen with "$grant": can be shared $offered', async row => {
  open(`/bills/account/AWS?tab=explorer&month=2024-05${row.grant}`, row.workspace);
  await screen.findByText('any service');
  fireEvent.keyDown(screen.getByRole('button', { name: 'More actions' }), { key: 'Enter' });
  await screen.findByRole('menuitem', { name: 'Download bill data' });
  expect(screen.queryByRole('menuitem', { name: 'Share' }) !== null).toBe(row.offered);
});

test('choosing the own currency again takes the other one out of the address', async () => {
  const { router } = open('/bills/account/AWS?tab=explorer&month=2024-05&currency=EUR');
  await screen.findByText('any service');
  fireEvent.keyDown(screen.getByRole('button', { name: 'More actions' }), { key: 'Enter' });
  fireEvent.click(await screen.findByRole('menuitem', { name: /Currency/ }));
  fireEvent.click(await screen.findByRole('menuitemradio', { name: /JPY/ }));
  await waitFor(() => expect(router.state.location.search).toBe('?tab=explorer&month=2024-05'));
});
