/*
 * Pins down which accounts are said to lack bills and which to have some on their way, as the
 * period, today's date and the last bill of each account vary. What `billOf` makes is handed to a
 * hook as the bills of a view, or comes back from the fake engine as the answer to the hook's own
 * queries. A test that needs answers sets up the engine before it renders, and then waits, since
 * names may change with each answer. Two tests render components instead, and compare their text.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import type { BriefAccount } from './BriefAccount.ts';
import { EnteredPayments, MissingBills } from './MissingBills.tsx';
import { useAccountLackingBills } from './useAccountLackingBills.ts';
import { useBillsToCome } from './useBillsToCome.ts';
import { useMissingBills } from './useMissingBills.ts';

const amount = (total: number) => ({ total, onDemand: total, subscription: 0, overridden: false });
/**
 * The name is the id, too, so that expectations can be given in names. A `curr` of 0 sets
 * `noData`; a `curr` below `est`, such as 4 of 5, stands for a bill that is not complete.
 */
const billOf = (name: string, timestamp: string, curr: number, est: number, type = 'AWS') => {
  const payment = { curr: amount(curr), prev: amount(9), est: amount(est) };
  return { id: name, name, type, timestamp, noData: curr === 0, payment, invoice: payment };
};
const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
);
/**
 * Hands out the live `result`: its `current` must be read again inside `waitFor`, or a later
 * render would go unnoticed.
 */
const missing = (bills: BriefAccount[], end: string) =>
  renderHook(() => useMissingBills(bills, end), { wrapper }).result;

beforeEach(() => {
  // The client is shared by all tests, and its cache would answer a later test with an earlier
  // one's bills.
  queryClient.clear();
  // Only `Date` is faked, because `waitFor` and the queries need timers that run. Tests that need
  // another today move this clock with `setSystemTime`.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-25T12:00') });
  // The returned function runs after each test and gives back the real clock.
  return () => void vi.useRealTimers();
});

test.each([
  { period: 'a running month', timestamp: '2026-12', end: '2026-12-31', named: ['Office'] },
  { period: 'days up to today', timestamp: '2026-11-15', end: '2026-12-25', named: ['Office'] },
  { period: 'a month that is long over', timestamp: '2026-11', end: '2026-11-30', named: ['Office', 'Shop'] },
])('$period names whose bills it lacks for longer than any are late', async ({ timestamp, end, named }) => {
  // The shop lacks today alone.
  const days = ['2026-12-24', '2026-12-25'].map(day => ({
    timestamp: day,
    vIzoze: [billOf('Office', day, 0, 5), billOf('Shop', day, day === '2026-12-25' ? 0 : 5, 5)],
  }));
  const { requests } = fakeEngine(() => success({ dataPlane: { bills: days } }));
  // Office has 1 of 5, Shop 4 of 5 and Data all. In a month that is over both shortfalls count;
  // while the period reaches today, Shop is spared by its bill of 24 December.
  const bills = [billOf('Office', timestamp, 1, 5), billOf('Shop', timestamp, 4, 5), billOf('Data', timestamp, 5, 5)];
  const result = missing(bills, end);
  await waitFor(() => expect(result.current).toEqual(named));
  // ISO dates compare as text: only a period that reaches today needs the recent days, so November
  // must not cause that query.
  expect(requests.some(({ path }) => path.endsWith('/prov/bills'))).toBe(end >= '2026-12-25');
});

test('a quarter names whose bill of one of its months nobody has entered, but not of the month that has just ended', () => {
  vi.setSystemTime(new Date('2026-10-03T12:00'));
  // Rent has nothing for August, Licences nothing for September. Seen from 3 October, September's
  // invoice may still come, so Licences isn't named.
  const months = ['2026-07', '2026-08', '2026-09'].flatMap((month, index) => [
    billOf('Rent', month, index === 1 ? 0 : 5, 0, 'CustomCloud'),
    billOf('Licences', month, index === 2 ? 0 : 5, 0, 'CustomCloud'),
  ]);
  expect(missing(months, '2026-09-30').current).toEqual(['Rent']);
});

test('an invoice is still to come for whom it concerns, not for a cost centre that bore the account until the month before', async () => {
  vi.setSystemTime(new Date('2026-10-03T12:00'));
  const [rent, lease] = ['Rent', 'Lease'].map(name => billOf(name, '2026-09', 0, 0, 'CustomCloud'));
  fakeEngine(({ path }) =>
    success(
      path.endsWith('/prov/bills') ? { dataPlane: { bills: [{ timestamp: '2026-09', vIzoze: [rent, lease] }] } } : {},
    ),
  );
  // The engine reports both as without an invoice. A `noData` of false with a total of 0 marks
  // Lease as posted but not borne, which takes it out again.
  const bills = [rent!, { ...lease!, noData: false }];
  const { result } = renderHook(() => useBillsToCome(bills, '2026-09-30'), { wrapper });
  await waitFor(() => expect(result.current).toEqual(['Rent']));
});

test.each([
  { isShared: false, named: ['Cleared'] },
  // An organisation that others share has accounts of which nothing else tells: it may have been closed.
  { isShared: true, named: ['Cleared'], unknown: ['Elsewhere'] },
])(
  'a month whose bills were cleared is named, but not the one after an account was closed; shared: $isShared',
  async ({ isShared, named, unknown = [] }) => {
    const days = ['2026-12-24', '2026-12-25'].map(day => ({
      timestamp: day,
      vIzoze: [billOf('Closed', day, 0, 0), billOf('Cleared', day, 5, 5)],
    }));
    fakeEngine(({ path }) => success(path.endsWith('/prov/bills') ? { dataPlane: { bills: days } } : {}));
    // For November all of them look the same, 0 of 0. The recent days make the difference: Cleared
    // costs something again, so its empty month is a gap, while Closed stays at nothing. Elsewhere
    // isn't in those days at all.
    const shown = ['Closed', 'Cleared', ...unknown].map(name => billOf(name, '2026-11', 0, 0));
    const { result } = renderHook(() => useMissingBills(shown, '2026-11-30'), {
      wrapper: ({ children }) => wrapper({ children: <GrantContext value={{ isShared }}>{children}</GrantContext> }),
    });
    await waitFor(() => expect(result.current).toEqual(named));
  },
);

test('beside the month before a sync that had stopped within that is named with both', async () => {
  const days = ['2026-12-24', '2026-12-25'].map(day => ({ timestamp: day, vIzoze: [billOf('Office', day, 0, 5)] }));
  fakeEngine(() => success({ dataPlane: { bills: days } }));
  // No bill of November is passed in: that month gets into the name through `isPreviousCut` alone.
  const result = missing([{ ...billOf('Office', '2026-12', 0, 5), isPreviousCut: true }], '2026-12-31');
  await waitFor(() => expect(result.current).toEqual(['Office (2026-11, 2026-12)']));
});

test('a month that was locked before its last bills had come lacks them at once, since they are on no way', async () => {
  vi.setSystemTime(new Date('2026-12-02T12:00'));
  fakeEngine(() => success({}));
  // Both have 4 of 5, two days after the month's end. Late may still get the rest, and so isn't
  // lacking yet.
  const bills = [{ ...billOf('Locked', '2026-11', 4, 5), isCutByLock: true }, billOf('Late', '2026-11', 4, 5)];
  const result = missing(bills, '2026-11-30');
  await waitFor(() => expect(result.current).toEqual(['Locked']));
  // One account must not be told both to lack bills and to await them; `isCutByLock` takes it out
  // of the latter.
  expect(renderHook(() => useBillsToCome(bills, '2026-11-30'), { wrapper }).result.current).not.toContain('Locked');
});

test.each([
  { month: 'that lacks its last bills', curr: 4, est: 5, told: /^2026-11 was locked before all bills had come/ },
  { month: 'that lacks an invoice', curr: 0, est: 0, type: 'CustomCloud', told: /^2026-11 was locked before/ },
  { month: 'after an account was closed', curr: 0, est: 0, told: /^$/ },
])('of a locked month $month it is told how to get the others, if there are any', async ({ curr, est, type, told }) => {
  await i18n.changeLanguage('en');
  // Where a case gives no `type`, undefined brings in the default, AWS. So the last two cases both
  // have 0 of 0 and differ by type alone: an invoice can be entered for the one, and nothing is
  // expected of the other.
  const bill = { ...billOf('Data', '2026-11', curr, est, type), isCutByLock: true };
  expect(render(<MissingBills accounts={[]} bills={[bill]} />).container.textContent).toMatch(told);
});

// The third and fourth cases differ in `timestamp`: 2026-09-01 is no later than 2026-11-01, so the
// span holds the whole last month and its invoice counts, while 2026-11-30 is a day within it.
// October is too long over, and December isn't over at all.
test.each([
  { period: 'the month that has just ended', end: '2026-11-30', named: ['Late', 'Unentered rent'] },
  { period: 'that month of shared accounts', end: '2026-11-30', isShared: true, named: ['Late', 'Unentered rent'] },
  { period: 'the quarter to its end', end: '2026-11-30', timestamp: '2026-09-01', named: ['Late', 'Unentered rent'] },
  { period: 'its last day', end: '2026-11-30', timestamp: '2026-11-30', named: ['Late'] },
  { period: 'the month before it', end: '2026-10-31', named: [] },
  { period: 'the running month', end: '2026-12-31', named: [] },
])('$period names whose last bills are to come', async ({ end, timestamp = end.slice(0, 7), isShared, named }) => {
  vi.setSystemTime(new Date('2026-12-02T12:00'));
  // `until` is the last day with a bill. Late misses just 30 November and is expected to catch up,
  // whereas Stopped has been silent too long for that. An empty `until` is before every day, so
  // the two rents have no daily bills.
  const accounts = [
    { name: 'Billed', until: '2026-12-01', est: 5 },
    { name: 'Late', until: '2026-11-29', est: 5 },
    // Its bills go on in December.
    { name: 'Locked', until: '2026-11-29', est: 5, isLocked: true },
    { name: 'Stopped', until: '2026-11-20', est: 5 },
    { name: 'Closed', until: '2026-11-20', est: 0 },
    { name: 'Rent', until: '', est: 0, type: 'CustomCloud' },
    { name: 'Unentered rent', until: '', est: 0, type: 'CustomCloud' },
  ];
  const november = accounts.map(({ name, est, type }) =>
    billOf(name, '2026-11', name === 'Unentered rent' ? 0 : 5, est, type),
  );
  fakeEngine(({ path, body }) => {
    if (!path.endsWith('/prov/bills')) return success({});
    const { granularity, timePeriod } = body as { granularity: string; timePeriod: { start: string } };
    // The same path serves two questions: the months tell whose invoice is not entered, the days
    // how far the bills of each account reach.
    if (granularity === 'monthly') {
      return success({ dataPlane: { bills: [{ timestamp: '2026-11', vIzoze: november }] } });
    }
    const { start } = timePeriod;
    const days = ['2026-11-20', '2026-11-29', '2026-11-30', '2026-12-01'].filter(day => day >= start);
    const bills = days.map(timestamp => ({
      timestamp,
      vIzoze: accounts.map(({ name, until, est, type, isLocked }) => {
        const isCutByLock = isLocked && timestamp === '2026-11-30';
        // Locked gets 5 on each day but 30 November, so its bills go on after the gap that the
        // lock left.
        const isPosted = isLocked ? !isCutByLock : timestamp <= until;
        return { ...billOf(name, timestamp, isPosted ? 5 : 0, est, type), isCutByLock };
      }),
    }));
    return success({ dataPlane: { bills } });
  });
  // All that is shown is complete, 5 of 5, even for the unentered rent: the names have to come
  // from the engine's answers.
  const shown = accounts.map(({ name, type }) => billOf(name, timestamp, 5, 5, type));
  const { result } = renderHook(() => useBillsToCome(shown, end), {
    wrapper: ({ children }) =>
      wrapper({ children: <GrantContext value={{ isShared: !!isShared }}>{children}</GrantContext> }),
  });
  await waitFor(() => expect(result.current).toEqual(named));
  // Where no names are expected the line above passes before any answer has come. So the queries
  // are left to finish, and the names compared again.
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(result.current).toEqual(named);
});

test('an organisation that others share tells by itself whose last bills are still to come', async () => {
  vi.setSystemTime(new Date('2026-12-02T12:00'));
  fakeEngine(() => success({}));
  // Stopped ended before the first of the days below, Quiet on the same day as Late. But Quiet has
  // an estimate of 0, so no bill of 30 November is missed.
  const until = { Billed: '2026-11-30', Late: '2026-11-29', Stopped: '2026-11-20', Quiet: '2026-11-29' };
  const days = ['2026-11-25', '2026-11-29', '2026-11-30'].map(day => ({
    timestamp: day,
    accounts: Object.entries(until).map(([name, last]) =>
      billOf(name, day, day <= last ? 5 : 0, name === 'Quiet' ? 0 : 5),
    ),
  }));
  // It isn't among the days. Its own bill of the month, without data, has to tell that an invoice
  // is awaited.
  const rent = billOf('Unentered rent', '2026-11', 0, 0, 'CustomCloud');
  const shown = [...Object.keys(until).map(name => billOf(name, '2026-11', 5, 5)), rent];
  const { result } = renderHook(() => useBillsToCome(shown, '2026-11-30', days), {
    wrapper: ({ children }) =>
      wrapper({ children: <GrantContext value={{ isShared: true }}>{children}</GrantContext> }),
  });
  await waitFor(() => expect(result.current).toEqual(['Late', 'Unentered rent']));
});

test('an organisation that others share tells by its own days whose sync has stopped', async () => {
  fakeEngine(() => success({}));
  // Seen from 25 December, Late has been silent for three days and Stopped for twenty. Closed
  // ended with Stopped, but its estimate drops to 0 from then on, so its silence is no gap.
  const until = { Billed: '2026-12-25', Late: '2026-12-22', Stopped: '2026-12-05', Closed: '2026-12-05' };
  const days = ['2026-12-05', '2026-12-18', '2026-12-22', '2026-12-25'].map(day => ({
    timestamp: day,
    accounts: [
      ...Object.entries(until).map(([name, last]) => {
        const isBilled = day <= last;
        return { ...billOf(name, day, isBilled ? 5 : 0, isBilled || name !== 'Closed' ? 5 : 0), noData: !isBilled };
      }),
      // Once a month it costs something: today.
      ...(day === '2026-12-25' ? [billOf('Licences', day, 0, 5)] : []),
    ],
  }));
  // Each but Closed has 5 of 9, so a low sum alone isn't enough to be named: Billed, Late and
  // Licences must stay out.
  const shown = [...Object.keys(until), 'Licences'].map(name => billOf(name, '2026-12', 5, name === 'Closed' ? 5 : 9));
  const { result } = renderHook(() => useMissingBills(shown, '2026-12-31', days), {
    wrapper: ({ children }) =>
      wrapper({ children: <GrantContext value={{ isShared: true }}>{children}</GrantContext> }),
  });
  await waitFor(() => expect(result.current).toEqual(['Stopped']));
});

test.each([
  { period: 'last week', end: '2026-12-24', named: ['Late'] },
  { period: 'a time up to today', end: '2026-12-25', named: [] },
  { period: 'days that all have billed', end: '2026-12-23', named: [] },
])('within a month $period names whose last days will come by themselves: $named', async ({ end, named }) => {
  const accounts = [
    { name: 'Billed', until: '2026-12-24', est: 5 },
    { name: 'Late', until: '2026-12-23', est: 5 },
    { name: 'Free at the end', until: '2026-12-23', est: 0 },
    { name: 'Stopped', until: '2026-12-12', est: 5 },
  ];
  // Up to 24 December Late is one day behind. Up to the 23rd it has all it needs, and a period up
  // to the 25th isn't over, so nobody is named. Stopped has no bill on any of these days.
  const days = ['2026-12-23', '2026-12-24', '2026-12-25'].map(day => ({
    timestamp: day,
    vIzoze: accounts.map(({ name, until, est }) => billOf(name, day, day > until ? 0 : 5, est)),
  }));
  fakeEngine(({ path }) => success(path.endsWith('/prov/bills') ? { dataPlane: { bills: days } } : {}));
  const shown = accounts.map(({ name }) => billOf(name, '2026-12-18', 5, 5));
  const { result } = renderHook(() => useBillsToCome(shown, end), { wrapper });
  await waitFor(() => expect(result.current).toEqual(named));
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(result.current).toEqual(named);
});

test.each([
  { metric: 'payment', named: [] },
  { metric: 'invoice', named: ['Office'] },
] as const)(
  'a month that was cut short but whose payment is entered lacks bills by $metric: $named',
  async ({ metric, named }) => {
    const invoice = { curr: amount(10), prev: amount(9), est: amount(12) };
    // The entered payment is complete, 13 of 13, while the invoice below it has 10 of 12. The hook
    // puts the chosen metric in the place of `payment`, so the same bill lacks something by
    // invoice alone.
    const payment = { ...invoice, curr: { ...amount(13), overridden: true }, est: amount(13) };
    const bill = { ...billOf('Office', '2026-11', 10, 12), payment, invoice };
    const { requests } = fakeEngine(() => success({ dataPlane: { bills: [bill] } }));
    const november = { start: '2026-11-01', end: '2026-11-30' };
    const { result } = renderHook(() => useAccountLackingBills('Office', november, undefined, metric), { wrapper });
    await waitFor(() => expect(result.current.accounts).toEqual(named));
    // Before the first answer the names are empty, as the payment case expects. A request must
    // have been made, and all of them finished, for the next line to prove anything.
    await waitFor(() => expect(requests.length > 0 && queryClient.isFetching() === 0).toBe(true));
    expect(result.current.accounts).toEqual(named);
  },
);

test('of a quarter it is told which of its months an account lacks', async () => {
  // July and September have 4 of 9, August has all. With more than one bill in the period the name
  // carries the months.
  const bills = ['2026-07', '2026-08', '2026-09'].map(month => billOf('Office', month, month === '2026-08' ? 9 : 4, 9));
  fakeEngine(() => success({ dataPlane: { bills } }));
  const { result } = renderHook(() => useAccountLackingBills('Office', { start: '2026-07-01', end: '2026-09-30' }), {
    wrapper,
  });
  await waitFor(() => expect(result.current.accounts).toEqual(['Office (2026-07, 2026-09)']));
});

test('a year lacks the months since a sync has stopped, but none that is still to come', async () => {
  vi.setSystemTime(new Date('2026-08-25T12:00'));
  // August and September both have 0 of 9. Seen from 25 August, and with no bill on the last two
  // days, August is lacking, while September has yet to begin.
  const months = ['2026-07', '2026-08', '2026-09'].map(month =>
    billOf('Office', month, month === '2026-07' ? 9 : 0, 9),
  );
  const days = ['2026-08-24', '2026-08-25'].map(day => ({ timestamp: day, vIzoze: [billOf('Office', day, 0, 5)] }));
  fakeEngine(({ path }) => success({ dataPlane: { bills: path.endsWith('/prov/bills') ? days : months } }));
  const year = { start: '2026-01-01', end: '2026-12-31' };
  const { result } = renderHook(() => useAccountLackingBills('Office', year), { wrapper });
  await waitFor(() => expect(result.current.accounts).toEqual(['Office (2026-08)']));
});

test.each([
  { whose: 'one account', names: ['Shop'], told: 'Overridden: 2026-10, 2026-11' },
  { whose: 'several accounts', names: ['Shop', 'Office'], told: 'Overridden: Shop (2026-10, 2026-11)' },
])('of $whose it is told where somebody has entered the payment', async ({ names, told }) => {
  await i18n.changeLanguage('en');
  // Only Shop's payments are marked as entered. Its name is needed once Office is there as well;
  // alone, its months suffice.
  const bills = ['2026-10', '2026-11'].flatMap(month =>
    names.map(name => {
      const { payment, ...bill } = billOf(name, month, 5, 5);
      return { ...bill, payment: { ...payment, curr: { ...payment.curr, overridden: name === 'Shop' } } };
    }),
  );
  expect(render(<EnteredPayments bills={bills} />).container.textContent).toBe(told);
});
