import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ABill } from '#common/billRecords.ts';
import { abill, amount, group } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { i18n } from '#page/config/i18n.ts';
import { SubscriptionCalendar, type SubscriptionCalendarProps } from './SubscriptionCalendar.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 2, 10, 9) });
  return () => void vi.useRealTimers();
});

const cost = (onDemand: number, subscription = 0) => ({ ...amount(onDemand + subscription), onDemand, subscription });

/** A day with these costs, or one that expects them. */
const day = (date: string, onDemand: number, subscription = 0, noData = false, groups = 0): ABill => {
  const amounts = {
    curr: cost(noData ? 0 : onDemand, subscription),
    prev: amount(0),
    est: cost(onDemand, subscription),
  };
  const rows = Array.from({ length: groups }, (_, index) => group(`g${index}`, 0, { payment: amounts }));
  return abill(date, rows, { payment: amounts, invoice: amounts, noData, currency: 'USD' });
};

function show(given: Partial<SubscriptionCalendarProps>) {
  const client = new QueryClient({ defaultOptions: { queries: { retry: false, networkMode: 'always' } } });
  const tree = (props: Partial<SubscriptionCalendarProps>) => (
    <QueryClientProvider client={client}>
      <SubscriptionCalendar
        accountId="a1"
        start="2025-03-01"
        end="2025-03-31"
        currency="USD"
        groupBy="vtag::team"
        dailyBills={[]}
        {...props}
      />
    </QueryClientProvider>
  );
  const { rerender } = render(tree(given));
  return (changed: Partial<SubscriptionCalendarProps>) => rerender(tree({ ...given, ...changed }));
}

/** The cell of a day, which begins with its number. */
const cell = (date: number) =>
  screen.getAllByRole<HTMLButtonElement>('button').find(({ textContent }) => parseInt(textContent) === date)!;

const dialog = () => within(screen.getByRole('dialog'));
const tab = () => dialog().getByRole('tab', { selected: true }).textContent;

test('each month is asked for as far as the range goes', async () => {
  const { requests } = fakeEngine(() => success({ entries: [] }));
  show({ start: '2025-01-15', end: '2025-03-10', dailyBills: [day('2025-01-14', 5), day('2025-01-15', 5)] });
  const [back, on] = [screen.getByLabelText('Previous month'), screen.getByLabelText('Next month')];
  expect([back, on, cell(14), cell(15)].map(button => (button as HTMLButtonElement).disabled)).toEqual([
    true,
    false,
    true,
    false,
  ]);
  fireEvent.click(on);
  fireEvent.click(on);
  expect(on).toHaveProperty('disabled', true);
  await waitFor(() => expect(requests).toHaveLength(3));
  const months = requests.map(({ body }) => body as { start: string; end: string });
  expect(months.map(({ start, end }) => `${start} ${end}`)).toEqual([
    '2025-01-15 2025-01-31',
    '2025-02-01 2025-02-28',
    '2025-03-01 2025-03-10',
  ]);
  expect(months[0]).toMatchObject({ includes: { dimensions: [{ key: 'vtag::team', values: [] }] } });
});

test('the month is compared with its own bill, to half a cent', () => {
  fakeEngine(() => success({ entries: [] }));
  const change = show({ dailyBills: [day('2025-03-01', 999.99)], bill: { month: '2025-03', total: 1000 } });
  expect(screen.getByText('-$0.01 vs. monthly bill $1,000.00')).toBeTruthy();
  change({ dailyBills: [day('2025-03-01', 1000.004), day('2025-03-20', 7, 0, true)] });
  expect(screen.queryByText(/monthly bill/)).toBeNull();
  change({ bill: { month: '2025-02', total: 5 } });
  expect(screen.queryByText(/monthly bill/)).toBeNull();
});

test('a day opens on what it cost; one to come only when something is expected', async () => {
  fakeEngine(() => success({ entries: [], total: 0 }));
  const dailyBills = [day('2025-03-02', 0, 12), day('2025-03-03', 3, 12), day('2025-03-12', 4, 0, true, 41)];
  const change = show({ dailyBills });
  expect(cell(11).disabled).toBe(true);
  expect(cell(12).title).toBe('Forecast: ≈ $4.00');

  fireEvent.click(cell(1));
  expect(dialog().getAllByText('No daily bill data')).toHaveLength(1);
  fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' });

  fireEvent.click(cell(2));
  expect(tab()).toBe('Subscription$12.00');
  expect(await dialog().findByText('0 records')).toBeTruthy();
  expect(dialog().getByText('1 / 1')).toBeTruthy();
  // What the dialog shows is of the old metric.
  change({ metric: 'invoice' });
  expect(screen.queryByRole('dialog')).toBeNull();

  change({ subscriptionDetailsSupported: false });
  fireEvent.click(cell(2));
  expect(tab()).toBe('On-demand$0.00');
  fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' });

  fireEvent.click(cell(12));
  expect(tab()).toBe('Usage forecast≈ $4.00');
  fireEvent.click(dialog().getByText('Next page'));
  fireEvent.click(dialog().getByText('Next page'));
  expect(dialog().getByText('3 / 3')).toBeTruthy();
  expect(dialog().getAllByRole('row')).toHaveLength(2);
});

test('failures stay where they happened, and can be tried again', async () => {
  let works = false;
  const { requests } = fakeEngine(({ body }) => {
    const { mode } = body as { mode?: string };
    if (!works) return mode === 'resources' ? success({ entries: Array(21).fill({}) }) : { status: 404, data: {} };
    if (!mode) return success({ dataPlane: { bills: [day('2025-03-02', 5, 0, false, 1)] } });
    return success({ entries: [], days: [{ date: '2025-03-02', payment: 1, previousPayment: 1 }] });
  });
  show({ dailyBills: [day('2025-03-02', 5, 1)], groupBy: 'service' });
  const history = await screen.findByText('Subscription history is unavailable.');

  fireEvent.click(cell(2));
  expect(await dialog().findByText('Failed to load')).toBeTruthy();
  fireEvent.mouseDown(dialog().getByRole('tab', { name: /^Subscription/ }));
  expect(await dialog().findByText('Subscription resources failed')).toBeTruthy();
  expect(requests.at(-1)?.body).toMatchObject({ mode: 'resources', date: '2025-03-02', page: 1, sortBy: 'payment' });

  works = true;
  fireEvent.click(dialog().getByText('Retry'));
  expect(await dialog().findByText('No subscription records for this day.')).toBeTruthy();
  fireEvent.mouseDown(dialog().getByRole('tab', { name: /^On-demand/ }));
  expect(await dialog().findByText('g0')).toBeTruthy();
  fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' });
  fireEvent.click(within(history).getByText('Retry'));
  await waitFor(() => expect(within(cell(2)).getByLabelText('Subscription last month')).toBeTruthy());
});
