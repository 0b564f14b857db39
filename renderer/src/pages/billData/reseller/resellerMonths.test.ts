import { expect, test } from 'vitest';
import type { ResellerPeriod } from '#page/api/ResellerService.ts';
import { barSpan, firstPricedMonth, monthWindow, periodFor, uncovered } from './resellerMonths.ts';

const period = (start: string, end: string, rest: Partial<ResellerPeriod> = {}): ResellerPeriod => ({
  id: `${start}~${end}`,
  accountId: 'a1',
  enabled: true,
  duration: { start, end },
  factor: 0.95,
  ...rest,
});

const months = monthWindow('2025-06', 8);

test('the window crosses the year', () => {
  expect(monthWindow('2025-02', 8)).toEqual([
    '2024-07',
    '2024-08',
    '2024-09',
    '2024-10',
    '2024-11',
    '2024-12',
    '2025-01',
    '2025-02',
  ]);
});

test('a month is priced by the first enabled period that covers its first day', () => {
  const periods = [
    period('2025-05-02', '2025-06-30', { factor: 1 }),
    period('2025-05-01', '2025-05-01', { factor: 2 }),
    period('2025-01-01', '2099-01-01', { factor: 3, enabled: false }),
    period('2025-05-01', '2025-06-01', { factor: 4 }),
  ];
  expect(['2025-04', '2025-05', '2025-06', '2025-07'].map(month => periodFor(month, periods)?.factor)).toEqual([
    undefined,
    2,
    1,
    undefined,
  ]);
});

test.each([
  { start: '2025-03-01', end: '2025-03-01', first: '2025-03' },
  { start: '2025-12-02', end: '2026-01-01', first: '2026-01' },
  { start: '2025-03-15', end: '2025-04-10', first: '2025-04' },
  { start: '2025-03-15', end: '2025-03-31', first: undefined },
  { start: '2025-03-02', end: '2025-03-01', first: undefined },
  { start: '', end: '2025-03-01', first: undefined },
])('from $start to $end the first priced month is $first', ({ start, end, first }) => {
  expect(firstPricedMonth(start, end)).toBe(first);
});

test.each([
  { case: 'within', start: '2025-01-15', end: '2025-03-31', span: [0.3065, 0.3185, false] },
  { case: 'a single day', start: '2025-02-10', end: '2025-02-10', span: [0.4152, 0.01, false] },
  { case: 'longer than the window', start: '2020-01-01', end: '2099-01-01', span: [0, 1, true] },
  { case: 'before', start: '2024-01-01', end: '2024-10-31', span: undefined },
  { case: 'after', start: '2025-07-01', end: '2025-08-31', span: undefined },
])('the bar of a period: $case', ({ start, end, span }) => {
  const bar = barSpan(period(start, end), months);
  const round = (value: number) => Math.round(value * 1e4) / 1e4;
  expect(bar && [round(bar.left), round(bar.width), bar.clipped]).toEqual(span);
});

test('months without a price are named, with the period that starts too late for one', () => {
  const periods = [
    period('2025-01-01', '2025-03-31'),
    period('2025-04-10', '2025-04-30', { enabled: false }),
    period('2025-05-02', '2025-06-01'),
  ];
  expect(uncovered([...months.slice(2), '2025-07'], '2025-06', periods)).toEqual({
    months: ['2025-04', '2025-05'],
    midMonth: [{ month: '2025-05', start: '2025-05-02' }],
  });
});
