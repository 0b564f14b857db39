import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { inWholeMonths, periodTimes, wholeMonthsOf } from './dashboardPeriod.ts';

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 24, 9) }));
afterAll(() => void vi.useRealTimers());

// Accounts that are billed by the month count wherever a month is whole, as in the bill of the same time.
test.each([
  { period: '2026-10-01~2026-11-30', sums: '2026-11-30', months: '2026-10-01~2026-11-30' },
  { period: '2026-Q4', sums: '2026-12-31', months: '2026-10-01~2026-12-31' },
  { period: 'last-90d', sums: '2026-12-24', months: '2026-10-01~2026-11-30' },
  { period: '2026-11-02~2026-12-24', sums: undefined, months: undefined },
  { period: '2026-11-02~2026-12-31', sums: '2026-12-31', months: '2026-12-01~2026-12-31' },
  // It began with the month, but isn't all of it.
  { period: 'last-24d', sums: undefined, months: undefined },
])('$period', ({ period, sums, months }) => {
  const days = { ...periodTimes(period, '2026-12-24'), granularity: 'daily' } as const;
  expect(inWholeMonths(days)).toEqual(sums ? { ...days, granularity: 'monthly', to: sums } : days);
  const [first, last] = months?.split('~') ?? [];
  expect(wholeMonthsOf(days)).toEqual(months && { ...days, granularity: 'monthly', from: first, to: last });
});
