/*
 * Runs the whole resources page against a fake engine, from the overview's sums to the product
 * picker. Each test may replace entries of `answers` before `open` renders the page or while it is
 * running, because the engine looks the path up at each request. Time is faked, so that polling
 * can be skipped through with `wait`. The breadcrumb is rendered next to the page, since the
 * picker lives there.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { use } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiRequest } from '#bridge/api.ts';
import type { InventoryStats, InventorySummaryItem } from '#common/inventoryRecords.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ShellBreadcrumbProvider, ShellBreadcrumbStateContext } from '#page/app/context/Breadcrumbs.tsx';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { ResourcesPage } from './ResourcesPage.tsx';

/**
 * The one category in the default summary; the costs of 20 now and 25 before give the 20.00%
 * checked on its card.
 */
const disks: InventorySummaryItem = {
  category: 'block',
  count: 4,
  activeCount: 3,
  cost: 20,
  costPrev: 25,
  currency: 'CNY',
  storageGB: 120,
};
const stats: InventoryStats = { total: 4, running: 3, cost: 20, costPrev: 25, currency: 'CNY' };

const path = '/v1/qan/prov/resources';
let answers: Record<string, (request: ApiRequest) => object>;
let engine: ReturnType<typeof fakeEngine>;

beforeEach(async () => {
  // The fake clock also moves on with real time, without which the `findBy` queries would wait on
  // timers that stand still.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  // The test DOM does no layout and reports a width of 0. 1200 is above the 1060 that the tabs
  // need.
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1200);
  // The open tab is kept in local storage and the answers in a shared query client, so both would
  // leak into the next test.
  localStorage.clear();
  queryClient.clear();
  await i18n.changeLanguage('en');
  answers = {
    [`${path}/summary`]: () => success({ summary: [disks] }),
    [`${path}/disks/stats`]: () => success({ ...stats, signals: { orphanDiskCount: 2 } }),
  };
  // A path without an entry gets the plain stats, so a test needs to name only the requests it
  // cares about.
  engine = fakeEngine(request => answers[request.path]?.(request) ?? success(stats));
  // Vitest runs a function returned from `beforeEach` as the cleanup after each test.
  return () => void vi.useRealTimers();
});

/** The breadcrumb stands outside the page. */
const Crumbs = () =>
  use(ShellBreadcrumbStateContext).crumbs.map(crumb => (
    <div key={typeof crumb === 'string' ? crumb : crumb.label}>{typeof crumb === 'string' ? crumb : crumb.node}</div>
  ));

function open() {
  const page = (
    <ShellBreadcrumbProvider>
      <Crumbs />
      <ResourcesPage />
    </ShellBreadcrumbProvider>
  );
  return render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <WorkspaceProvider>
          <RouterProvider router={createMemoryRouter([{ path: '/', element: page }])} />
        </WorkspaceProvider>
      </ToastProvider>
    </QueryClientProvider>,
  );
}

const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const asked = (call: string) => engine.calls().filter(each => each === call).length;
/**
 * The text of the label's parent, so the label itself, the value and any note run together without
 * spaces.
 */
const figure = (label: string) => screen.getByText(label).parentElement!.textContent;

test('the overview adds everything up and has a card for each known category', async () => {
  // 'quantum' stands for a category that the page doesn't know: its numbers count in the totals,
  // but it gets no card. It copies the disks' 4 resources with 3 active, and its cost brings the
  // total to 20 + 5 = 25.
  answers[`${path}/summary`] = () =>
    success({ summary: [disks, { ...disks, category: 'quantum', cost: 5, costPrev: 0 }] });
  open();
  const card = await screen.findByRole('button', { name: /^Block Storage.*active/ });
  await within(card).findByText('Orphan disk');
  // Reads as '6/8' and '2 inactive': 3 + 3 active out of 4 + 4.
  expect(figure('Resources')).toBe('Resources6/82 inactive');
  expect(figure('Categories to review')).toContain('review1Only');
  // 25 now and before: what is the same has not risen.
  expect(screen.getByText('↓ ¥0.00 · 0.00%')).toBeTruthy();
  expect(card.textContent).toMatch(/3 \/ 4 active.*Capacity 120 GB.*¥20.00.*20.00%/);
  // Two categories in the summary, yet just one card with a cost.
  expect(screen.getAllByRole('button', { name: /Current period cost/ })).toEqual([card]);
});

test('a category whose figures fail says so, and nothing is counted as reviewed', async () => {
  // Only the disks' stats fail; the summary still arrives, so the card is there to carry the
  // message.
  answers[`${path}/disks/stats`] = () => ({ status: 500, data: { error: { message: 'Busy' } } });
  open();
  expect(await screen.findByText('Status metrics unavailable')).toBeTruthy();
  // A dash and not 0, since a count of 0 would claim that the category had been looked at.
  expect(figure('Categories to review')).toContain('review—Only');
});

test('a summary that fails can be asked for again; an empty inventory is none', async () => {
  // Read at each request, so it has to be switched off before the click on retry.
  let busy = true;
  answers[`${path}/summary`] = () =>
    busy ? { status: 500, data: { error: { message: 'Busy' } } } : success({ summary: [] });
  open();
  const retry = await screen.findByRole('button', { name: /Retry/ });
  // A failure must not be passed off as an empty inventory.
  expect(screen.queryByText('No resource data yet')).toBeNull();
  busy = false;
  fireEvent.click(retry);
  expect(await screen.findByText('No resource data yet')).toBeTruthy();
});

test('the inventory is read anew when the last running sync has ended', async () => {
  const job = (state: string, updatedAt: string) => ({
    id: `${state}${updatedAt}`,
    type: 'SyncResource',
    state,
    updatedAt,
  });
  const accountList = [
    { id: 'a1', name: 'Shop' },
    { id: 'a2', name: 'Data' },
  ];
  // Three accounts are expected: the running job lists two, and the pending one, which has no
  // list, counts as one.
  let jobs: object[] = [
    { ...job('running', '9'), accountList },
    job('pending', '9'),
    job('success', '2026-01-01T00:00:00Z'),
  ];
  answers['/v1/qan/job'] = () => success({ jobList: jobs });
  open();
  expect(await screen.findByText('3 account(s) syncing')).toBeTruthy();
  // Lets the first round of requests settle, so that `before` doesn't miss one still on its way.
  await wait(1000);
  const before = asked(`GET ${path}/summary`);
  jobs = [job('success', '2026-01-02T10:00:00Z'), job('failed', '2026-01-01T00:00:00Z')];
  // Long enough for the jobs to be asked for again and found to have ended; the summary must then
  // be read exactly once more.
  await wait(5000);
  expect(asked(`GET ${path}/summary`)).toBe(before + 1);
  expect(screen.queryByText(/syncing/)).toBeNull();

  // The time of the last sync is shown on a product's page, not on the overview. The match stops
  // at the date and leaves the time of day out.
  fireEvent.click(await screen.findByRole('button', { name: 'Databases' }));
  expect(await screen.findByText(/^Last synced: 2026\/01\/02/)).toBeTruthy();
});

// A stored tab that names no product, such as 'gpu', falls back to the overview.
test.each([
  { stored: 'rds', shown: 'Databases' },
  { stored: 'gpu', shown: 'All resources' },
])('a page left at "$stored" opens at $shown', async ({ stored, shown }) => {
  localStorage.setItem('resources:activeTab', stored);
  open();
  const [tabs] = await screen.findAllByRole('navigation');
  expect(within(tabs!).getByRole('button', { current: 'page' }).textContent).toBe(shown);
});

test('the picker finds products by name and by group, and opens them', async () => {
  open();
  // A tab bears the same name; `expanded: false` picks the button that opens a popover.
  fireEvent.click(await screen.findByRole('button', { name: 'All resources', expanded: false }));
  const list = await screen.findByRole('dialog');
  const search = within(list).getByRole('textbox');
  const found = (text: string) => {
    fireEvent.change(search, { target: { value: text } });
    return within(list)
      .queryAllByRole('button')
      .map(({ textContent }) => textContent);
  };
  // None of these names contains 'net', so they are found through their group; the spaces and
  // capitals also show that the query is normalised.
  expect(found(' NET ')).toEqual(['Load Balancers', 'Elastic IPs', 'NAT Gateways']);
  // The 4 at the end is the disks' count from the summary.
  expect(found('block')).toEqual(['Block Storage4']);
  // The entry for all resources has to go as well.
  expect(found('xyz')).toEqual([]);
  expect(within(list).getByText('No matches')).toBeTruthy();

  found('elastic');
  fireEvent.click(within(list).getByRole('button', { name: 'Elastic IPs' }));
  expect(localStorage.getItem('resources:activeTab')).toBe('eip');
  expect(screen.queryByRole('dialog')).toBeNull();
});
