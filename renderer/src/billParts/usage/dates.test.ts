/*
 * Checks that date expressions become local moments or throw with the text they were given, and
 * that a date series includes both of its ends. Everything runs in a zone with summer time, as
 * both functions count in calendar days.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { createDateSeries } from './createDateSeries.ts';
import { parseDateExpression } from './parseDateExpression.ts';

// Before the tables below hold any date.
vi.stubEnv('TZ', 'America/Los_Angeles');
afterAll(() => void vi.unstubAllEnvs());
afterEach(() => void vi.useRealTimers());

test.each([
  { text: 'now', is: new Date(2024, 2, 31, 9) },
  { text: 'now-0d', is: new Date(2024, 2, 31, 9) },
  // Summer time began in between.
  { text: 'now-30d', is: new Date(2024, 2, 1, 9) },
  { text: 'now-2w', is: new Date(2024, 2, 17, 9) },
  { text: 'now-1M', is: new Date(2024, 2, 2, 9) },
  { text: 'now-1q', is: new Date(2023, 11, 31, 9) },
  { text: 'now-1y', is: new Date(2023, 2, 31, 9) },
  { text: '2024-05-01', is: new Date(2024, 4, 1) },
  { text: '2024-05-01T00:00:00Z', is: new Date(Date.UTC(2024, 4, 1)) },
])('$text is a moment in local time', ({ text, is }) => {
  // Only Date is frozen, and timers stay real. From 31 March, one month back is 31 February, which
  // rolls on to 2 March.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 31, 9) });
  expect(parseDateExpression(text)).toEqual(is);
});

// The huge year count matches the pattern and fails only later, as an invalid Date.
test.each(['', 'now-1m', 'now-3h', 'now - 1d', '2024-02-31', '2024-02-31T10:00', 'now-99999999999y', 'May'])(
  '"%s" is no date',
  text => expect(() => parseDateExpression(text)).toThrow(`Invalid date expression: ${text}`),
);

// Times of day don't count: 30 January 23:00 still opens the series with 01-30.
test.each([
  { from: new Date(2024, 0, 31), to: new Date(2024, 3, 10), by: 'monthly', is: ['01', '02', '03', '04'] },
  { from: new Date(2024, 0, 30, 23), to: new Date(2024, 1, 2), by: 'daily', is: ['01-30', '01-31', '02-01', '02-02'] },
  { from: new Date(2024, 0, 15), to: new Date(2024, 0, 1), by: 'monthly', is: [] },
])('$by from $from to $to', ({ from, to, by, is }) => {
  expect(createDateSeries(from, to, by)).toEqual(is.map(key => `2024-${key}`));
});
