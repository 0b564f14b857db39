import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { amount } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import type { K8sSpan } from '#page/api/K8sService.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { SettingsProvider } from '#page/app/context/SettingsContext.tsx';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { k8sRow } from './k8sFixtures.ts';
import { K8sPage } from './K8sPage.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 10, 10, 9) });
  return () => void vi.useRealTimers();
});

const cluster = (clusterId: string, total: number, idle: number, fields = {}) => ({
  clusterId,
  clusterName: `${clusterId} name`,
  accountId: 'a1',
  accountName: 'Shop',
  namespaceCount: 3,
  total: { curr: amount(total), prev: amount(total / 2) },
  idle: amount(idle),
  ...fields,
});

const GIB = 1024 ** 3;
const stats = {
  nodes: 2,
  cpuCapacity: 16,
  cpuAllocatable: 15,
  cpuRequest: 12,
  cpuUsage: 9,
  memCapacity: 64 * GIB,
  memAllocatable: 60 * GIB,
  memRequest: 30 * GIB,
  memUsage: 6 * GIB,
};

const clusters = [
  cluster('c-1', 100, 10, { stats }),
  cluster('c-2', 50, 15),
  cluster('c-old', 5, 0, { active: false, accountName: 'Archive' }),
];

const rows = [
  k8sRow({ payment: 90, labels: { team: 'web', app: 'shop', 'pod-template-hash': '5f' } }),
  k8sRow({ payment: 10, isIdle: true }),
];

/** `answers`: by the last word of a call; what throws fails it. */
function open(search: string, answers: Record<string, ((request: K8sSpan) => unknown) | undefined> = {}) {
  const engine = fakeEngine(({ path, body }) => {
    const call = path.split('/').at(-1)!;
    const known: typeof answers = {
      clusters: () => ({ clusters }),
      bills: () => ({ bills: rows }),
      trend: () => ({ trend: [{ timestamp: '2026-10-31', total: 40, idle: 0, invoice: 0, gross: 0, coupon: 0 }] }),
      ...answers,
    };
    try {
      return success(known[call]?.(body as K8sSpan) ?? {});
    } catch (error) {
      return {
        status: Number((error as Error).message) || 500,
        data: { code: 1, error: { message: 'No connection' } },
      };
    }
  });
  const router = createMemoryRouter([{ path: '/k8s', element: <K8sPage /> }], { initialEntries: [`/k8s${search}`] });
  render(
    <QueryClientProvider client={queryClient}>
      <SettingsProvider>
        <ToastProvider>
          <TabsContext value={{ open: vi.fn() } as Partial<TabsContextValue> as TabsContextValue}>
            <RouterProvider router={router} />
          </TabsContext>
        </ToastProvider>
      </SettingsProvider>
    </QueryClientProvider>,
  );
  return { ...engine, search: () => router.state.location.search };
}

const fail = () => {
  throw new Error();
};

test('all clusters stand side by side; a search and the deleted ones narrow or widen them', async () => {
  const { search } = open('?currency=USD');
  const names = () => screen.queryAllByText(/^c-\w+ name$/).map(({ textContent }) => textContent);
  await screen.findByText('c-1 name');
  expect(names()).toEqual(['c-1 name', 'c-2 name']);
  fireEvent.click(screen.getByRole('button', { name: 'Deleted (1)' }));
  fireEvent.change(screen.getByRole('textbox'), { target: { value: ' ARCH ' } });
  expect(names()).toEqual(['c-old name']);
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '' } });

  const card = screen.getByText('c-1 name').closest('button')!;
  expect(
    within(card)
      .getAllByText(/%$/)
      .map(({ textContent }) => textContent),
  ).toEqual(['Spare capacity 10.00%', '60.00%', '10.00%']);
  fireEvent.click(card);
  // With its account it can be read also where no list names it any more.
  expect(search()).toBe('?currency=USD&cluster=c-1&account=a1');
  expect(await screen.findByRole('region', { name: 'Payable for the month' })).toBeTruthy();
});

test('a cluster’s bill tells what is due and how it came about', async () => {
  open('?cluster=c-1&currency=USD&groupBy=label');
  const due = await screen.findByRole('region', { name: 'Payable for the month' });
  await within(due).findByText('+$50.00');
  // Of the list price the invoice is three quarters.
  expect(due.textContent).toBe(
    'Payable for the month+$50.00$100.00List price$200.00×% of list price75.00%=Invoice$150.00−Deduction$50.00=Payment$100.00',
  );
  expect(screen.getByRole('region', { name: 'Spare capacity' }).textContent).toContain(
    '$10.00of the total cost 10.00%',
  );
  // What Kubernetes sets itself is no choice.
  expect(screen.getByRole('button', { name: 'Choose a label key' }).textContent).toContain('app');
});

test('a refresh of the table reads what stands above it anew, too', async () => {
  const { requests } = open('?cluster=c-1&currency=USD');
  await screen.findByRole('region', { name: 'Payable for the month' });
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  vi.setSystemTime(Date.now() + 1000);
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await waitFor(() => expect(requests.filter(({ path }) => path.endsWith('/clusters'))).toHaveLength(2));
});

test('a step to another month leaves the charts as they were set', async () => {
  const { requests } = open('?cluster=c-1&currency=USD');
  fireEvent.click(await screen.findByRole('button', { name: 'Pie chart' }));
  fireEvent.click(screen.getByRole('button', { name: 'Previous period' }));
  await waitFor(() => expect(requests.filter(({ path }) => path.endsWith('/clusters'))).toHaveLength(2));
  await screen.findByRole('region', { name: 'Payable for the month' });
  expect(screen.getByRole('button', { name: 'Pie chart' }).getAttribute('aria-pressed')).toBe('true');
});

test('a longer period is grouped by a label too, and not read before one is known', async () => {
  const { requests } = open('?cluster=c-1&currency=USD&groupBy=label&period=2026');
  const keys = await screen.findByRole('button', { name: 'Choose a label key' });
  expect(keys.textContent).toContain('app');
  const byLabel = () => requests.flatMap(({ body }) => (body as { labelKey?: string } | undefined)?.labelKey ?? []);
  await waitFor(() => expect(new Set(byLabel())).toEqual(new Set(['app'])));
});

test('the first day of a month is compared with the last one before it', async () => {
  const { requests } = open('?cluster=c-1&currency=USD&period=2026-11-01');
  const due = await screen.findByRole('region', { name: 'Payable for the day' });
  expect(await within(due).findByText('+$60.00')).toBeTruthy();
  expect(requests.find(({ path }) => path.endsWith('/trend'))?.body).toMatchObject({ from: '2026-10-31' });
});

test('what couldn’t be read of a day is no amount of nothing', async () => {
  open('?cluster=c-1&currency=USD&period=2026-11-01&groupBy=label', { bills: fail });
  const due = await screen.findByRole('region', { name: 'Payable for the day' });
  await waitFor(() => expect(due.textContent).toContain('Payment—'));
  expect(due.textContent).not.toContain('$0.00');
  expect(screen.getByRole('region', { name: 'Spare capacity' }).textContent).not.toContain('0.00');
  expect(screen.queryByText('No labels available')).toBeNull();
});

test('a failed refresh is told above the clusters that are known', async () => {
  let isDown = false;
  open('', { clusters: () => (isDown ? fail() : { clusters }) });
  await screen.findByText('c-1 name');
  isDown = true;
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await screen.findByText('No connection');
  expect(screen.getByText('c-1 name')).toBeTruthy();
});

test.each([
  { case: 'no clusters', search: '', answers: { clusters: () => ({ clusters: null }) }, text: /No ACK clusters found/ },
  { case: 'a failed list', search: '', answers: { clusters: fail }, text: 'No connection' },
  {
    case: 'a longer period whose label keys aren’t known',
    search: '?cluster=c-1&groupBy=label&period=2026',
    answers: { bills: fail },
    text: 'No connection',
  },
  { case: 'a cluster that the month doesn’t have', search: '?cluster=gone', answers: {}, text: /No K8S cluster data/ },
  { case: 'the finance perspective', search: '?persp=finance', answers: {}, text: 'Finance · Coming soon' },
])('$case is told', async ({ search, answers, text }) => {
  open(search, answers);
  expect(await screen.findByText(text)).toBeTruthy();
});

test('who goes back to all clusters from a perspective that isn’t there yet can leave it', async () => {
  open('?persp=finance');
  fireEvent.click(await screen.findByRole('radio', { name: 'Operations' }));
  await waitFor(() => expect(screen.queryByText('Finance · Coming soon')).toBeNull());
});
