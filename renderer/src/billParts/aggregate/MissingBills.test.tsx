/*
 * Renders `MissingBills` with a fake engine and a fixed date, and expects a line naming the
 * accounts that lack bills. The first test varies the end of the period around one set of daily
 * bills; the second passes monthly bills directly. Small builders make the accounts, so each case
 * spells out only its current and estimated amounts.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { MissingBills } from './MissingBills.tsx';

const amount = (total: number) => ({ total, onDemand: total, subscription: 0, overridden: false });
const costs = (curr: number, est: number) => ({ curr: amount(curr), prev: amount(9), est: amount(est) });
const account = (id: string, name: string, payment: ReturnType<typeof costs>) => ({
  id,
  name,
  type: 'AWS',
  payment,
  invoice: payment,
});

beforeEach(async () => {
  await i18n.changeLanguage('en');
  // The client is shared by the tests, so an answer cached by one case would otherwise serve the
  // next.
  queryClient.clear();
  // Only `Date` is faked: `waitFor` needs real timers to poll. Noon without a zone is local time,
  // which keeps the calendar day the same wherever the tests run.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-25T12:00') });
  // Vitest runs a function returned from `beforeEach` as cleanup after the test.
  return () => void vi.useRealTimers();
});

test.each([
  { period: 'a running month', end: '2026-12-31', named: 'Bills are missing: Office' },
  { period: 'a month that is long over', end: '2026-11-30', named: 'Bills are missing: Office, Shop' },
])('$period names whose bills it lacks for longer than any are late', async ({ end, named }) => {
  // The shop lacks today alone.
  const days = ['2026-12-24', '2026-12-25'].map(timestamp => ({
    timestamp,
    vIzoze: [
      { ...account('o', 'Office', costs(0, 5)), noData: true },
      { ...account('s', 'Shop', costs(5, 5)), noData: timestamp === '2026-12-25' },
    ],
  }));
  const { requests } = fakeEngine(() => success({ dataPlane: { bills: days } }));
  const accounts = [
    account('o', 'Office', costs(1, 5)),
    account('s', 'Shop', costs(4, 5)),
    account('d', 'Data', costs(5, 5)),
  ];
  const { unmount } = render(
    <QueryClientProvider client={queryClient}>
      <MissingBills accounts={accounts} end={end} />
    </QueryClientProvider>,
  );
  await waitFor(() => screen.getByText(named));
  // ISO dates compare correctly as strings: the period ending 2026-12-31 must ask for bills, the
  // one ending 2026-11-30 must not.
  expect(requests.some(({ path }) => path.endsWith('/prov/bills'))).toBe(end > '2026-12-25');
  unmount();
});

test('a quarter names whose bill of one of its months nobody has entered, but not of the month that has just ended', () => {
  vi.setSystemTime(new Date('2026-10-03T12:00'));
  const month = (timestamp: string, id: string, name: string, curr: number) => ({
    ...account(id, name, costs(curr, curr)),
    timestamp,
    noData: curr === 0,
  });
  // Rent has no bill for 2026-08 (index 1) and Licences none for 2026-09 (index 2), the month that
  // ended three days before the faked date.
  const months = ['2026-07', '2026-08', '2026-09'].flatMap((timestamp, index) => [
    month(timestamp, 'r', 'Rent', index === 1 ? 0 : 5),
    month(timestamp, 'l', 'Licences', index === 2 ? 0 : 5),
  ]);
  const accounts = [account('r', 'Rent', costs(10, 10)), account('l', 'Licences', costs(10, 10))];
  render(
    <QueryClientProvider client={queryClient}>
      <MissingBills accounts={accounts} months={months} end="2026-09-30" />
    </QueryClientProvider>,
  );
  screen.getByText('Bills are missing: Rent');
});
