import { afterEach, expect, test, vi } from 'vitest';
import type { BudgetPeriod } from '#page/api/BudgetService.ts';
import { monthBounds } from './months.ts';
import { chartPoints } from './periods/chartPoints.ts';
import { findCurrentBudgetPeriod, hasOverlap, monthOf, paymentsIn, sumPayments, usageStatus } from './spending.ts';

const period = (month: string, amount = 100, currency = 'CNY') =>
  ({ id: month, amount, currency, ...monthBounds(month) }) as BudgetPeriod;

const payment = (date: string, amount: number, currency = 'CNY') => ({ date, amount, currency });

afterEach(() => void vi.unstubAllEnvs());

test.each(['UTC', 'Asia/Shanghai', 'America/Los_Angeles'])('a month holds its first and last day in %s', zone => {
  vi.stubEnv('TZ', zone);
  const months = [period('2026-02'), period('2026-03')];
  expect(findCurrentBudgetPeriod(months, '2026-02-01')?.id).toBe('2026-02');
  expect(findCurrentBudgetPeriod(months, '2026-02-28')?.id).toBe('2026-02');
  expect(findCurrentBudgetPeriod(months, '2026-03-01')?.id).toBe('2026-03');
  expect(findCurrentBudgetPeriod(months, '2026-04-01')).toBeUndefined();
  expect(hasOverlap(months)).toBe(false);
  expect(hasOverlap([...months, period('2026-03')])).toBe(true);
  // Bounds of February as engines east and west of Greenwich write them in UTC.
  for (const [startDate, endDate] of [
    ['2026-01-31T16:00:00Z', '2026-02-27T16:00:00Z'],
    ['2026-02-01T08:00:00Z', '2026-02-28T08:00:00Z'],
  ] as const) {
    const february = { ...period('2026-02'), startDate, endDate };
    expect(monthOf(february)).toBe('2026-02');
    expect(findCurrentBudgetPeriod([february], '2026-02-28')).toBe(february);
    expect(findCurrentBudgetPeriod([february], '2026-01-31') ?? findCurrentBudgetPeriod([february], '2026-03-01')).toBe(
      undefined,
    );
  }
});

test('only spending of its own month and currency counts against a period', () => {
  const months = [period('2026-02'), period('2026-03')];
  const payments = [
    payment('2026-02', 40),
    payment('2026-02-28', 2),
    payment('2026-03', 120),
    payment('2026-03', 7, 'USD'),
  ];
  const all = [...months, period('2026-04')];
  expect(all.map(each => sumPayments(paymentsIn(each, payments)))).toEqual([42, 120, undefined]);
  const [budget, currency] = [100, 'CNY'];
  expect(chartPoints(all, payments, 'CNY')).toEqual([
    { label: '2026-02', actual: 42, budget, currency, cap: 100 },
    { label: '2026-03', actual: 120, budget, currency, cap: 120 },
  ]);
  // A month whose budget is in another currency is measured in that one.
  expect(chartPoints([period('2026-02'), period('2026-03', 10, 'USD')], payments, 'CNY')[1]).toMatchObject({
    actual: 7,
    currency: 'USD',
  });
  expect(chartPoints(months, [], 'CNY').map(({ label, actual }) => [label, actual])).toEqual([
    ['2026-02', undefined],
    ['2026-03', undefined],
  ]);
});

test.each([
  [49.99, 'healthy'],
  [50, 'on-track'],
  [80, 'warning'],
  [99.99, 'warning'],
  [100, 'over-budget'],
  [null, 'unknown'],
  [undefined, 'no-period'],
])('%s %% of a budget is %s', (usage, status) => expect(usageStatus(usage)).toBe(status));
