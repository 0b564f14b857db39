import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { abill, amount, group } from '#common/billFixtures.ts';
import type { ABill } from '#common/billRecords.ts';
import type { BillQuery } from '#common/billRequests.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { queryClient } from '#page/api/queryClient.ts';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AccountBillsHistoryView } from './AccountBillsHistoryView.tsx';
import { BillTrendChartShell } from './BillTrendChartShell.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 5, 10, 9) });
  return () => void vi.useRealTimers();
});

const address = '?grant=g1&tab=explorer&billType=invoice&groupBy=region';

const failure = (message: string) => ({ status: 500, data: { code: 1, error: { message } } });

interface Opening {
  type?: string;
  start?: string;
  end?: string;
  granularity?: 'monthly' | 'daily';
  /** The last words of the calls that fail. */
  failing?: string[];
  bills?: ABill[];
}

/** Every month costs 10 for "ECS", and 2 more for "OSS" in May. June is expected to cost 30. */
function open({
  type = 'AWS',
  start = '2024-04-01',
  end = '2024-06-30',
  granularity = 'monthly',
  failing = [],
  bills,
}: Opening = {}) {
  const costs = ({ timePeriod, granularity: asked }: BillQuery) => {
    const stamps = asked === 'monthly' ? ['2024-04', '2024-05', '2024-06'] : ['2024-05-30', '2024-05-31', '2024-06-01'];
    return stamps
      .filter(stamp => stamp >= timePeriod.start && stamp <= timePeriod.end)
      .map(stamp => {
        const bill = abill(stamp, [group('ECS', 10), ...(stamp.startsWith('2024-05') ? [group('OSS', 2)] : [])]);
        return { ...bill, type, currency: 'EUR', payment: { ...bill.payment, est: amount(30) } };
      });
  };
  const engine = fakeEngine(({ path, body }) => {
    const call = path.split('/').at(-1)!.split('?')[0]!;
    if (failing.includes(call)) return failure(`${call} is busy`);
    if (call === 'bills') return success({ dataPlane: { bills: bills ?? costs(body as BillQuery) } });
    if (call === 'anomaly') return success({ dataPlane: { anomalies: [] } });
    if (call === 'balance') return success({ balance: { amount: 500, currency: 'EUR' } });
    return success({});
  });
  const openTab = vi.fn();
  const view = (
    <GrantContext value={{ rbacAccessId: 'g1', isShared: true }}>
      <TabsContext value={{ open: openTab } as Partial<TabsContextValue> as TabsContextValue}>
        <AccountBillsHistoryView
          account={{ id: 'a1', name: 'Shop', type, currency: 'EUR', defaultGroupBy: 'service' }}
          startMonth={start}
          endMonth={end}
          granularity={granularity}
          currency="EUR"
          groupBy="service"
          filterDimensions={[]}
          filterTags={null}
        />
      </TabsContext>
    </GrantContext>
  );
  const router = createMemoryRouter([{ path: '*', element: view }], {
    initialEntries: [`/bills/account/a1${address}`],
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <RouterProvider router={router} />
      </ToastProvider>
    </QueryClientProvider>,
  );
  return { ...engine, openTab };
}

test('the group over the trend goes with its grouping', () => {
  const bill = (key: string) => abill('2024-05', [group(key, 10)]);
  const trend = (groupBy: string, key: string) => (
    <QueryClientProvider client={queryClient}>
      <BillTrendChartShell
        vizoze={[bill(key)]}
        currency="EUR"
        accountId="a1"
        startPeriod="2024-05-01"
        endPeriod="2024-05-31"
        groupBy={groupBy}
        billIncludes={{ dimensions: [] }}
        metric="payment"
      />
    </QueryClientProvider>
  );
  fakeEngine(() => success({}));
  const { rerender } = render(trend('service', 'ECS'));
  fireEvent.click(screen.getByRole('combobox'));
  fireEvent.click(screen.getByRole('option', { name: 'Trend' }));
  const overlay = () => screen.getByRole('button', { name: 'Overlay group' });
  fireEvent.click(overlay());
  fireEvent.click(screen.getByRole('button', { name: 'ECS' }));
  expect(overlay().textContent).toBe('ECS');
  rerender(trend('region', 'Frankfurt'));
  expect(overlay().textContent).toBe('All groups');
});

const settled = () => waitFor(() => expect(queryClient.isFetching()).toBe(0));
const rowOf = (name: string) => screen.getByText(name).closest('tr')!;

test('a range adds up: its total, what it will have cost, and each group over all months', async () => {
  open();
  await screen.findByText('OSS');
  await settled();
  expect(screen.getByTitle('€32.00')).toBeTruthy();
  // April and May as posted, June as expected.
  expect(screen.getByTitle('€52.00')).toBeTruthy();
  expect(rowOf('ECS').textContent).toContain('93.75%');
  expect(rowOf('OSS').textContent).toMatch(/6\.25%.*€2\.00/);

  fireEvent.click(rowOf('OSS'));
  const details = within(screen.getByRole('tabpanel').parentElement!);
  fireEvent.click(details.getByRole('tab', { name: 'By period' }));
  expect(details.getByText('2024-05')).toBeTruthy();
  expect(details.queryByText('2024-04')).toBeNull();
});

test.each([
  { granularity: 'monthly', key: '2024-05', address: 'month=2024-05' },
  { granularity: 'daily', key: '2024-05-31', address: 'period=2024-05-31' },
] as const)(
  'a $granularity period opens in a tab of its own, which shows it as this one does',
  async ({ granularity, ...period }) => {
    const { openTab } = open({ granularity });
    await screen.findByText('OSS');
    fireEvent.click(screen.getByRole('radio', { name: 'By period' }));
    fireEvent.click(screen.getByRole('button', { name: period.key }));
    expect(openTab).toHaveBeenCalledExactlyOnceWith(`/bills/account/a1${address}&${period.address}&currency=EUR`);
    // The click was for the period, not for the row.
    expect(screen.queryByText('Drill-down')).toBeNull();
  },
);

test('a refresh that fails says so and leaves the range as it was', async () => {
  const failing: string[] = [];
  open({ failing });
  await screen.findByText('OSS');
  await settled();
  failing.push('bills');
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await screen.findByText('The bill could not be refreshed');
  expect(rowOf('ECS').textContent).toContain('€30.00');
});

test.each([
  { failing: [], says: '€500.00' },
  { failing: ['balance'], says: 'balance is busy' },
])('with $failing failing, the bill is shown, and the balance says "$says"', async ({ failing, says }) => {
  open({ type: 'AlibabaCloud', failing });
  await screen.findByText('OSS');
  await settled();
  expect(screen.getByRole('region', { name: 'Balance' }).textContent).toContain(says);
});

test.each([
  { case: 'a failed range', failing: ['bills'], shows: 'bills is busy' },
  { case: 'an empty range', bills: [], shows: 'No bill data between 2024-04-01 and 2024-06-30' },
])('$case shows that alone', async ({ shows, ...answers }) => {
  open(answers);
  await screen.findByText(shows);
  expect(screen.queryByText('Payment')).toBeNull();
});

test.each([
  { case: 'a provider of days', type: 'AWS', judged: true },
  { case: 'one of months alone', type: 'Linode', judged: false },
])('a range that is over, of $case: no estimate, searched for anomalies $judged', async given => {
  const { type, judged } = given;
  open({ type, start: '2024-04-01', end: '2024-05-31' });
  await screen.findByText('OSS');
  await settled();
  expect(screen.queryByText('Period-end estimate')).toBeNull();
  expect(screen.queryByText('No anomalies found') !== null).toBe(judged);
});
