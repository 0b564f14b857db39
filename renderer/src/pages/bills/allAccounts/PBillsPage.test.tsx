import { QueryClientProvider } from '@tanstack/react-query';
import { cleanup, fireEvent, render, renderHook, screen, waitFor, within } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, group, money, pbill } from '#common/billFixtures.ts';
import type { PBillQuery } from '#common/billRequests.ts';
import { bucketsOf } from '#common/segments.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { agentScope } from '#page/app/context/agent/agentScope.ts';
import { useCurrentPageScope } from '#page/app/context/agent/currentPageScope.ts';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { PBillsPage } from './PBillsPage.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 5, 10, 9) });
  return () => void vi.useRealTimers();
});

const failure = { status: 500, data: { code: 1, error: { message: 'No connection' } } };
const entry = (index: number) => ({ id: `${index}`, item: `Plan ${index}`, status: 'posted', payment: 1, invoice: 1 });

interface Engine {
  /** What a day costs; a month costs 310. */
  day?: number;
  /** Subscriptions on the first page of a day. */
  entries?: number;
  /** Of the second account. */
  type?: string;
  /** The first day or month with costs. */
  since?: string;
  /** The first day or month without costs. */
  unposted?: string;
  /** The month of which the second account has no bill. */
  unentered?: string;
  /** The last words of the calls that fail. */
  failing?: string[];
}

/** Two accounts, of which the dearer one uses two services. */
function open(address: string, engine: Engine = {}) {
  const bill = (timestamp: string, costs: number) => {
    const { since = '', unposted = '9999' } = engine;
    const noData = timestamp < since || timestamp >= unposted;
    const total = noData ? 0 : costs;
    const lab = {
      id: 'a2',
      name: 'Lab',
      type: engine.type ?? 'GCP',
      noData,
    };
    const accounts = [
      abill(timestamp, [group('Compute', total * 0.5), group('Storage', total * 0.2)], { noData }),
      timestamp === engine.unentered
        ? abill(timestamp, [], { ...lab, noData: true })
        : abill(timestamp, [group('Compute', total * 0.3)], lab),
    ];
    return pbill(timestamp, accounts, { noData });
  };
  const fake = fakeEngine(({ path, body }) => {
    const call = path.split('/').at(-1)!;
    if (engine.failing?.some(end => path.endsWith(end))) return failure;
    if (call === 'bill') {
      const byVTag = [
        { ...money(200), value: 'N/A' },
        { ...money(110), value: 'Web' },
      ];
      return success({ dataPlane: { bill: { ...bill((body as { month: string }).month, 310), byVTag } } });
    }
    if (call === 'subscription-calendar') {
      return success({ entries: Array.from({ length: engine.entries ?? 1 }, (_, index) => entry(index)), total: 45 });
    }
    if (path.endsWith('/prov/bills')) {
      const { timePeriod, granularity } = body as PBillQuery;
      const cost = granularity === 'daily' ? (engine.day ?? 10) : 310;
      return success({ dataPlane: { bills: bucketsOf(timePeriod, granularity).map(stamp => bill(stamp, cost)) } });
    }
    if (path.endsWith('/vt'))
      return success({
        list: [
          { keyId: 'v1', key: 'area' },
          { keyId: 'v2', key: 'team' },
        ],
      });
    if (path.endsWith('/prov/account')) return success({ accountList: [{ id: 'a1', name: 'Shop', type: 'AWS' }] });
    return success({});
  });
  const openTab = vi.fn();
  const router = createMemoryRouter([{ path: '/bills/accounts', element: <PBillsPage /> }], {
    initialEntries: [`/bills/accounts${address}`],
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <TabsContext value={{ open: openTab } as Partial<TabsContextValue> as TabsContextValue}>
          <RouterProvider router={router} />
        </TabsContext>
      </ToastProvider>
    </QueryClientProvider>,
  );
  return { ...fake, openTab, router };
}

const settled = () => waitFor(() => expect(queryClient.isFetching()).toBe(0));
const choose = (name: string) => fireEvent.click(screen.getByRole('radio', { name }));

test('brief and explorer are one page, which keeps what was read and chosen', async () => {
  const { calls, router } = open('?month=2024-05');
  fireEvent.click(await screen.findByRole('button', { name: 'Cost explorer' }));
  await screen.findByPlaceholderText('Search groups…');
  choose('By account');
  await router.navigate('/bills/accounts?month=2024-05');
  await screen.findByText('Cost trend');
  await router.navigate('/bills/accounts?month=2024-05&tab=explorer');
  expect(await screen.findByPlaceholderText('Search accounts…')).toBeTruthy();
  await settled();
  expect(calls().filter(call => call.endsWith('/prov/bill'))).toHaveLength(1);
});

test.each(['', '&tab=explorer'])('a range of whole months costs what their bills say, not their days%s', async tab => {
  open(`?period=2024-04-01~2024-05-31${tab}`, { day: 9 });
  expect(await screen.findAllByTitle('¥620.00')).not.toHaveLength(0);
  expect(screen.queryByTitle('¥549.00')).toBeNull();
});

test('where nothing is posted yet nobody has paid nothing, and days to come are no periods', async () => {
  open('?month=2024-06&tab=explorer', { unposted: '2024-06' });
  await screen.findByPlaceholderText('Search groups…');
  await settled();
  expect([screen.queryByTitle('¥0.00'), screen.queryByText('Storage')]).toEqual([null, null]);
  cleanup();
  queryClient.clear();
  open('?period=2024-W24&tab=explorer', { unposted: '2024-06-11' });
  expect(await screen.findByRole('button', { name: '2024-06-10' })).toBeTruthy();
  // The calendar has the day, too, but nothing to open.
  const toCome = screen.queryAllByRole<HTMLButtonElement>('button', { name: '2024-06-11' });
  expect(toCome.filter(({ disabled }) => !disabled)).toEqual([]);
});

test('a refresh reads the time before a range anew, too', async () => {
  const engine = { day: 10 };
  open('?tab=explorer&period=2024-W20', engine);
  const previous = () => screen.getByText(/^Previous period/).textContent;
  await waitFor(() => expect(previous()).toBe('Previous period ¥70.00'));
  await settled();
  engine.day = 20;
  vi.setSystemTime(Date.now() + 1000);
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await waitFor(() => expect(previous()).toBe('Previous period ¥140.00'));
});

test.each([
  { period: '2024-Q1', before: '930.00' },
  { period: '2024-W20', before: '70.00' },
  // As many days: one of January, with February and March.
  { period: '2024-04-01~2024-05-31', before: '630.00' },
  // Has no whole month, so February counts by its days, too.
  { period: '2024-03-05~2024-04-10', before: '370.00' },
])('$period is compared with the time right before it', async ({ period, before }) => {
  open(`?period=${period}`);
  await waitFor(() => expect(screen.getByText(/^Previous period/).textContent).toBe(`Previous period ¥${before}`));
});

test.each([
  { period: '2024-Q1', why: 'the first bills lie in the time before', since: '2023-11' },
  { period: '2024-Q2', why: 'it still runs' },
])('$period is compared with nothing, as $why', async ({ period, since }) => {
  open(`?period=${period}`, { since });
  await waitFor(() => expect(screen.getByText(/^Previous period/).textContent).toBe('Previous period —'));
});

test('an account for which the engine has no bill is named under the total', async () => {
  open('?month=2024-05', { unentered: '2024-05' });
  expect(await screen.findByText('No bill: Lab')).toBeTruthy();
});

test('a brief that is opened for the invoice tells of it, says so, and leads back to what was paid', async () => {
  open('?month=2024-05&kind=invoice');
  expect(await screen.findByText('Period total · Invoice')).toBeTruthy();
  expect(screen.getAllByTitle('¥465.00')).not.toHaveLength(0);
  // Those that are known are of payments.
  expect(screen.getByText('No saved invoice anomaly summary yet.')).toBeTruthy();
  fireEvent.keyDown(screen.getByRole('button', { name: 'More actions' }), { key: 'Enter' });
  fireEvent.click(await screen.findByRole('menuitem', { name: 'Payment / Invoice' }));
  fireEvent.click(await screen.findByRole('menuitemradio', { name: 'Payment' }));
  await waitFor(() => expect(screen.queryByText('Period total · Invoice')).toBeNull());
});

test('a range costs the bills of its whole months and the days around them', async () => {
  open('?period=2024-03-31~2024-05-02', { day: 9 });
  // A day, a month and two days.
  expect(await screen.findAllByTitle('¥337.00')).not.toHaveLength(0);
});

test.each(['2024-05-06~2024-05-12', '2024-05-06'])(
  'the days of %s are read once for bill and calendar',
  async period => {
    const { requests } = open(`?period=${period}`);
    expect(await screen.findByTitle('2024-05-06 ¥10.00')).toBeTruthy();
    await settled();
    const asked = requests.filter(({ path }) => path.endsWith('/prov/bills')).map(({ body }) => body as PBillQuery);
    const ofPeriod = asked.filter(({ timePeriod }) => timePeriod.start >= '2024-05-06');
    expect(ofPeriod.filter(({ granularity }) => granularity === 'daily')).toHaveLength(1);
  },
);

test('the agent is handed the brief of a range with its evidence', async () => {
  const ask = vi.spyOn(agentScope, 'requestAnalysis').mockImplementation(() => {});
  open('?period=2024-Q1');
  await screen.findByText('Cost trend');
  fireEvent.click(screen.getByRole('button', { name: /analy/i }));
  const [prompt] = ask.mock.calls[0]!;
  expect(prompt).toContain('2024-Q1');
  expect(JSON.parse(prompt.split('\n').find(line => line.startsWith('{'))!)).toMatchObject({
    basis: { period: '2024-Q1', accountCount: 2 },
    totals: { current: 930, previous: null },
  });
});

test.each([
  { day: 10, differs: false },
  { day: 9, differs: true },
])('days of $day are compared with a month of 310', async ({ day, differs }) => {
  open('?month=2024-05', { day });
  await screen.findByText('Cost trend');
  await settled();
  expect(screen.queryByText(/differ/i) !== null).toBe(differs);
});

test('the subscriptions of a day come page by page, and a page that holds too much is refused', async () => {
  const engine = { entries: 21 };
  const { requests } = open('?month=2024-05', engine);
  fireEvent.click(await screen.findByTitle(/^2024-05-03/));
  const dialog = within(await screen.findByRole('dialog'));
  expect(dialog.getAllByRole('row').map(({ textContent }) => textContent)).toEqual([
    'Cloud accountPaymentDaily on-demand share',
    'Shop¥5.2570.0%',
    'Lab¥2.2530.0%',
  ]);
  const asked = () => requests.filter(({ path }) => path.endsWith('subscription-calendar')).map(({ body }) => body);
  expect(asked()).toEqual([]);

  fireEvent.mouseDown(dialog.getByRole('tab', { name: /Subscription/ }), { button: 0 });
  await dialog.findByText('Failed to load');
  expect(dialog.queryByText(/1 \/ /)).toBeNull();
  engine.entries = 20;
  fireEvent.click(dialog.getByRole('button', { name: 'Retry' }));
  await dialog.findByText('1 / 3');
  fireEvent.click(dialog.getByRole('button', { name: 'Next page' }));
  await dialog.findByText('2 / 3');
  await settled();
  expect(asked().at(-1)).toMatchObject({ accountIds: ['a1', 'a2'], date: '2024-05-03', page: 2, pageSize: 20 });
});

test('a range lists its months, each with a way to its own bill; one that it covers in part is there day by day', async () => {
  const { openTab } = open('?tab=explorer&currency=EUR&period=2024-01-10~2024-05-20');
  const month = await screen.findByRole('button', { name: '2024-04' });
  await settled();
  expect(screen.getAllByTitle(/^Open .* in a new tab/).map(({ textContent }) => textContent)).toEqual([
    '2024-05-01~2024-05-20',
    '2024-04',
    '2024-03',
    '2024-02',
    '2024-01-10~2024-01-31',
  ]);
  fireEvent.click(month);
  expect(openTab).toHaveBeenCalledWith('/bills/accounts?tab=explorer&currency=EUR&month=2024-04');

  choose('By service');
  fireEvent.click(screen.getByTitle('Storage').closest('tr')!);
  fireEvent.click(screen.getByRole('tab', { name: 'Resource bills' }));
  expect(screen.getByRole('combobox', { name: 'Period' }).textContent).toBe('2024-05-20');
});

test('a provider whose accounts could not be read says so', async () => {
  open('?tab=explorer&month=2024-05', { failing: ['/account/a1/bills'] });
  await screen.findByPlaceholderText('Search groups…');
  choose('By provider');
  fireEvent.click(screen.getAllByText('AWS').at(-1)!.closest('tr')!);
  fireEvent.click(await screen.findByRole('tab', { name: 'Drill-down' }));
  expect(await screen.findByText('No connection')).toBeTruthy();
  expect(screen.getByRole('button', { name: /Retry/ })).toBeTruthy();
});

test('another account of a provider is read below the tab where the user is', async () => {
  open('?tab=explorer&month=2024-05', { type: 'AWS', failing: ['/account/a2'] });
  await screen.findByPlaceholderText('Search groups…');
  choose('By provider');
  fireEvent.click(screen.getAllByText('AWS').at(-1)!.closest('tr')!);
  fireEvent.click(await screen.findByRole('tab', { name: 'Resource bills' }));
  fireEvent.click(await screen.findByRole('combobox', { name: 'Account' }));
  fireEvent.click(await screen.findByRole('option', { name: /Lab/ }));
  expect(await screen.findByText('No connection')).toBeTruthy();
  expect(screen.getByRole('tab', { name: 'Resource bills', selected: true })).toBeTruthy();
  expect(screen.getByRole('combobox', { name: 'Account' }).textContent).toContain('Lab');
});

test('a virtual tag that is gone makes room for one that is there', async () => {
  open('?tab=explorer&month=2024-05&vtag=squad');
  await screen.findByText('area=Web');
});

test.each([
  { case: 'a month with bills', month: '2024-05', row: /▲¥/ },
  { case: 'a month without a bill yet', month: '2024-06', unposted: '2024-06', row: undefined },
])('$case: a virtual tag’s values are those of its bills', async ({ month, row, ...engine }) => {
  open(`?tab=explorer&period=${month}&vtag=team`, engine);
  await screen.findByPlaceholderText('Search tag values…');
  await settled();
  const text = screen.queryByText('team=Web')?.closest('tr')?.textContent;
  if (row) expect(text).toMatch(row);
  else expect(text).toBeUndefined();
});

test.each([
  ['', 'account'],
  ['&tab=explorer', 'vtag::team'],
  ['&tab=explorer&period=2024-Q1', 'vtag::team'],
])('the agent hears by what the view takes the bill apart%s', async (more, is) => {
  const address = `?month=2024-05&vtag=team${more}`;
  open(address);
  const told = renderHook(() => useCurrentPageScope(`:/bills/accounts${address}`));
  await waitFor(() => expect(told.result.current?.groupBy).toBe(is));
});

test('how tag values share the costs says that those without a value are left out of the total', async () => {
  open('?tab=explorer&month=2024-05&vtag=team');
  await screen.findByText('team=Web');
  fireEvent.click(screen.getByRole('combobox', { name: 'View' }));
  fireEvent.click(screen.getByRole('option', { name: 'Tag Share' }));
  const caption = await screen.findByTitle(/Assigned only/);
  expect(caption.parentElement!.textContent).toBe('Payment\nAssigned only¥110.00');
});

test('costs without a value of the virtual tag are found by the name that they have here', async () => {
  const { requests } = open('?tab=explorer&month=2024-05&vtag=team');
  const search = await screen.findByPlaceholderText('Search tag values…');
  const values = () => screen.queryAllByText(/^team=/).map(({ textContent }) => textContent);
  expect(values()).toEqual(['team=Unassigned', 'team=Web']);
  fireEvent.change(search, { target: { value: 'UNASSIGNED' } });
  await waitFor(() => expect(values()).toEqual(['team=Unassigned']));
  fireEvent.change(search, { target: { value: 'n/a' } });
  await waitFor(() => expect(values()).toEqual([]));
  const asked = requests.filter(({ path }) => path.endsWith('/prov/bill')).map(({ body }) => body as PBillQuery);
  expect(asked.map(({ groupBy }) => groupBy).toSorted()).toEqual(['service', 'vtag::team']);
});
