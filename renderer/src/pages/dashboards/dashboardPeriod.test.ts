import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { inWholeMonths, wholeMonthsOf } from './dashboardPeriod.ts';

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 24, 9) }));
afterAll(() => void vi.useRealTimers());

// Accounts that are billed by the month count wherever a month is whole, as in the bill of the same time.
test.each([
  { range: 'two months', from: '2026-10-01', to: '2026-11-30', sums: '2026-11-30', months: '2026-10-01~2026-11-30' },
  { range: 'the quarter', from: '2026-10-01', to: '2026-12-24', sums: '2026-12-31', months: '2026-10-01~2026-12-31' },
  {
    range: 'the last 90 days',
    from: '2026-09-26',
    to: '2026-12-24',
    sums: '2026-12-24',
    months: '2026-10-01~2026-11-30',
  },
  { range: 'days alone', from: '2026-11-02', to: '2026-12-24', sums: undefined, months: undefined },
])('$range', ({ from, to, sums, months }) => {
  const days = { granularity: 'daily', from, to } as const;
  expect(inWholeMonths(days)).toEqual(sums ? { granularity: 'monthly', from, to: sums } : days);
  const [first, last] = months?.split('~') ?? [];
  expect(wholeMonthsOf(days)).toEqual(months && { granularity: 'monthly', from: first, to: last });
});
