import { QueryClientProvider } from '@tanstack/react-query';
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, amount, pbill } from '#common/billFixtures.ts';
import { addDays } from '#common/period.ts';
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

test('a cluster that two accounts lead to has the bill of the one whose card is pressed', async () => {
  const twins = [cluster('c-1', 100, 10), cluster('c-1', 60, 5, { accountId: 'a2', accountName: 'Shop, new key' })];
  const { requests, search } = open('?currency=USD', { clusters: () => ({ clusters: twins }) });
  fireEvent.click(await screen.findByText('Shop, new key'));
  expect(search()).toBe('?currency=USD&cluster=c-1&account=a2');
  await screen.findByRole('region', { name: 'Payable for the month' });
  const billed = requests.filter(({ path }) => path.endsWith('/k8s/bills')).map(({ path }) => path);
  expect(new Set(billed)).toEqual(new Set(['/v1/qan/prov/account/a2/k8s/bills']));
});

test('a cluster that shares its name with another is shown with its id', async () => {
  const namesakes = ['c-1', 'c-2'].map(id => cluster(id, 100, 10, { clusterName: 'production' }));
  open('?cluster=c-2&currency=USD', { clusters: () => ({ clusters: namesakes }) });
  await screen.findByText('production (c-2)');
});

test('a cluster’s bill tells what is due and how it came about', async () => {
  const day = (timestamp: string, total: number) => ({ timestamp, total, idle: 0, invoice: 0, gross: 0, coupon: 0 });
  const trend = [day('2026-10-01', 30), day('2026-10-09', 20), day('2026-11-08', 100), day('2026-11-09', 0)];
  open('?cluster=c-1&currency=USD&groupBy=label', { trend: () => ({ trend }) });
  const due = await screen.findByRole('region', { name: 'Payable for the month' });
  // There are costs up to the 8th; up to then the month before had come to 30.
  await within(due).findByText('+$70.00');
  // Of the list price the invoice is three quarters.
  expect(due.textContent).toBe(
    'Payable for the month+$70.00$100.00List price$200.00×Discount rate75.00%=Invoice$150.00−Deduction$50.00=Payment$100.00',
  );
  expect(screen.getByRole('region', { name: 'Spare capacity' }).textContent).toContain(
    '$10.00of the total cost 10.00%',
  );
  // What Kubernetes sets itself is no choice.
  expect(screen.getByRole('button', { name: 'Choose a label key' }).textContent).toContain('app');
});

test.each([
  {
    case: 'all days up to now: what it no longer costs is saved',
    lastSyncedAt: '2026-11-03T06:00:00',
    change: '−$20.00',
  },
  {
    case: 'the days that are billed while its last ones aren’t',
    lastSyncedAt: '2026-11-08T06:00:00',
    change: '+$70.00',
  },
])('a deleted cluster is compared with $case', async ({ lastSyncedAt, change }) => {
  const day = (timestamp: string, total: number) => ({ timestamp, total, idle: 0, invoice: 0, gross: 0, coupon: 0 });
  const trend = [day('2026-10-01', 30), day('2026-10-09', 90), day('2026-10-10', 20), day('2026-11-03', 100)];
  const deleted = { clusters: [cluster('c-old', 100, 0, { active: false, lastSyncedAt })] };
  open('?cluster=c-old&currency=USD', { clusters: () => deleted, trend: () => ({ trend }) });
  const due = await screen.findByRole('region', { name: 'Payable for the month' });
  await within(due).findByText(change);
});

test('the load of a deleted cluster tells its day; after its end there is none, and no cost', async () => {
  const deleted = { clusters: [cluster('c-old', 100, 0, { active: false, lastSyncedAt: '2026-11-03T06:00:00' })] };
  open('?cluster=c-old&currency=USD', { clusters: () => deleted, efficiency: () => ({ efficiency: stats }) });
  const load = () => screen.findByRole('region', { name: 'CPU utilization' });
  await within(await load()).findByText('60.00%');
  expect((await load()).textContent).toContain('2026-11-03');
  cleanup();
  open('?cluster=c-old&currency=USD&period=2026-11-05', {
    clusters: () => deleted,
    bills: () => ({ bills: [] }),
    efficiency: () => ({ efficiency: stats }),
  });
  await load();
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect((await load()).textContent).not.toMatch(/60|2026/);
  expect(screen.getByRole('region', { name: 'Payable for the day' }).textContent).toContain('Payment$0.00');
});

test.each([
  { case: 'today', last: [30, 2] },
  { case: 'days without a bill yet', last: [0, 0] },
])('the mean and the records of a range of days leave out $case', async ({ last }) => {
  const trend = [40, 20, ...last].map((total, place) => ({
    timestamp: addDays('2026-11-07', place),
    total,
    idle: 0,
    invoice: total,
    gross: total,
    coupon: 0,
  }));
  open('?cluster=c-1&currency=USD&period=2026-11-07~2026-11-10', { trend: () => ({ trend }) });
  await screen.findByText('2026-11-08 · $20.00');
  expect(screen.getByRole('region', { name: 'Range payment' }).textContent).toContain('Daily avg$30.00');
});

test('the monthly mean and the records of a year leave out the month within which the cluster began', async () => {
  const trend = ({ granularity }: K8sSpan) => ({
    trend: ['2026-08-16', '2026-09-01', '2026-10-01'].map((day, place) => ({
      timestamp: granularity === 'monthly' ? day.slice(0, 7) : day,
      total: [20, 60, 40][place],
      idle: 0,
      invoice: 0,
      gross: 0,
      coupon: 0,
    })),
  });
  open('?cluster=c-1&currency=USD&period=2026', { trend });
  await screen.findByText('2026-10 · $40.00');
  expect(screen.getByRole('region', { name: 'Range payment' }).textContent).toContain('$120.00Monthly avg$50.00');
});

test.each([
  { case: 'the same days', since: '2026-07-01', is: '+$70.00$100.00' },
  { case: 'nothing where the cluster began within these', since: '2026-07-02', is: '$100.00' },
])(
  'a month that is long over, but lacks its last days since a sync stopped, is compared with $case',
  async ({ since, is }) => {
    const day = (timestamp: string, total: number) => ({ timestamp, total, idle: 0, invoice: 0, gross: 0, coupon: 0 });
    const trend = [day(since, 30), day('2026-07-21', 90), day('2026-08-20', 100), day('2026-08-21', 0)];
    const bill = abill('2026-08', [], { payment: { curr: amount(100), prev: amount(120), est: amount(150) } });
    open('?cluster=c-1&currency=USD&period=2026-08', {
      trend: () => ({ trend }),
      bills: () => ({ bills: rows, dataPlane: { bills: [{ ...bill, vIzoze: [bill] }] } }),
    });
    const due = await screen.findByRole('region', { name: 'Payable for the month' });
    await screen.findByText('Bills are missing: Shop');
    await waitFor(() => expect(queryClient.isFetching()).toBe(0));
    expect(due.textContent).toContain(`Payable for the month${is}`);
  },
);

test.each([
  { case: 'a rise where the cluster has gone on for longer', since: '2026-06-30', prev: 20, isRise: true },
  { case: 'no rise where nothing is known of the month before', since: '2026-06-30', prev: 0 },
  { case: 'no rise where that has a part of its days', since: '2026-06-30', fields: { isPreviousCut: true }, prev: 20 },
  { case: 'no rise where the cluster began within that', since: '2026-07-16', prev: 20 },
])('the cost of a month that is over is $case', async ({ since, fields = {}, prev, isRise = false }) => {
  const bill = abill('2026-08', [], {
    payment: { curr: amount(100), prev: amount(prev), est: amount(100) },
    ...fields,
  });
  open('?cluster=c-1&currency=USD&period=2026-08', {
    clusters: () => ({ clusters: [cluster('c-1', 100, 0, { total: { curr: amount(100), prev: amount(prev) } })] }),
    bills: () => ({
      bills: [k8sRow({ payment: 100, timestamp: '2026-08' })],
      dataPlane: { bills: [{ ...bill, vIzoze: [bill] }] },
    }),
    trend: () => ({ trend: [{ timestamp: since, total: 20, idle: 0, invoice: 20, gross: 20, coupon: 0 }] }),
  });
  const due = await screen.findByRole('region', { name: 'Payable for the month' });
  await within(due).findAllByText('$100.00');
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  const signs = ['+', '▲'].map(sign => document.body.textContent.includes(sign));
  expect(signs).toEqual([isRise, isRise]);
});

test('a month of which somebody has entered the payment says so beside what would pass for a deduction', async () => {
  const entered = { ...amount(80), overridden: true };
  const bill = abill('2026-08', [], { payment: { curr: entered, prev: amount(100), est: amount(80) } });
  open('?cluster=c-1&currency=USD&period=2026-08', {
    bills: () => ({ bills: rows, dataPlane: { bills: [{ ...bill, vIzoze: [{ ...bill, id: 'a1' }] }] } }),
  });
  await screen.findByText('Overridden: 2026-08');
});

test.each(['', '?cluster=c-1'])(
  'the month before, shown on the first days of one, names whose last bills are still to come: %s',
  async search => {
    vi.setSystemTime(new Date(2026, 11, 2, 9));
    const day = (timestamp: string, fields: object) =>
      pbill(timestamp, [abill(timestamp, [], { id: 'a1', type: 'AWS', name: 'Shop', ...fields })]);
    const awaited = { noData: true, payment: { curr: amount(0), prev: amount(5), est: amount(5) } };
    const days = [day('2026-11-29', {}), day('2026-11-30', awaited)];
    open(search, { bills: () => ({ bills: rows, dataPlane: { bills: days } }) });
    await screen.findByText(/^Bills still to come: \w+$/);
  },
);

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

test('a cluster whose account was removed leads back to the others', async () => {
  const gone = () => {
    throw new Error('404');
  };
  const { search } = open('?cluster=c-9&account=a9&currency=USD&period=2026', { trend: gone, 'trend-grouped': gone });
  await screen.findByText('This was changed or deleted in the meantime');
  fireEvent.click(screen.getByRole('button', { name: 'Kubernetes clusters' }));
  expect(search()).toBe('?currency=USD&period=2026');
  expect(await screen.findByText('c-1 name')).toBeTruthy();
});

test('a label key that a cluster doesn’t have is named as what its costs are grouped by', async () => {
  open('?cluster=c-1&currency=USD&groupBy=label&labelKey=squad');
  const keys = await screen.findByRole('button', { name: 'Choose a label key' });
  expect(keys.textContent).toContain('squad');
});

test('the first day of a month is compared with the last one before it', async () => {
  const { requests } = open('?cluster=c-1&currency=USD&period=2026-11-01');
  const due = await screen.findByRole('region', { name: 'Payable for the day' });
  expect(await within(due).findByText('+$60.00')).toBeTruthy();
  expect(requests.find(({ path }) => path.endsWith('/trend'))?.body).toMatchObject({ from: '2026-10-31' });
});

const unbilled = cluster('c-1', 0, 0, { total: { curr: amount(0), prev: amount(40) } });

test.each([
  { of: 'a day', period: '2026-11-01', name: 'Payable for the day', list: clusters },
  { of: 'a month without a bill yet', period: '2026-11', name: 'Payable for the month', list: [unbilled] },
])('what couldn’t be read of $of is no amount of nothing', async ({ period, name, list }) => {
  const answers = { bills: fail, clusters: () => ({ clusters: list }) };
  open(`?cluster=c-1&currency=USD&period=${period}&groupBy=label`, answers);
  const due = await screen.findByRole('region', { name });
  await waitFor(() => expect(due.textContent).toContain('Payment—'));
  expect(due.textContent).not.toContain('$0.00');
  expect(screen.getByRole('region', { name: 'Spare capacity' }).textContent).not.toContain('0.00');
  expect(screen.queryByText('No labels available')).toBeNull();
});

test('a month without a bill yet is no month that cost nothing', async () => {
  open('?currency=USD', {
    clusters: () => ({ clusters: [unbilled] }),
    bills: () => ({ bills: [k8sRow({ payment: 0 })] }),
  });
  const card = (await screen.findByText('c-1 name')).closest('button')!;
  expect(card.textContent).toContain('Cost of the month—');
  fireEvent.click(card);
  const due = await screen.findByRole('region', { name: 'Payable for the month' });
  await waitFor(() => expect(due.textContent).toContain('Payment—'));
  expect(document.body.textContent).not.toContain('$0.00');
});

test('a month that credits pay has cost 0.00', async () => {
  open('?currency=USD', { clusters: () => ({ clusters: [{ ...unbilled, isBilled: true }] }) });
  const card = (await screen.findByText('c-1 name')).closest('button')!;
  expect(card.textContent).toContain('Cost of the month$0.00');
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
  {
    case: 'a month before the first bill',
    search: '?period=2025-01',
    answers: { clusters: () => ({ clusters: null }) },
    text: /No K8S cost data for January 2025/,
  },
  { case: 'a failed list', search: '', answers: { clusters: fail }, text: 'No connection' },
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
