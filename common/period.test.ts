/*
 * Checks how period keys are read, normalised, compared with the time before and stepped to their
 * neighbours, along with the date helpers beneath. The clock is faked for every test, since
 * relative keys, the fallback to the current month and the days of a bill month depend on today.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dailyTimePeriodForBillMonth, daysBetween, defaultPeriodKey, parsePeriod, previousOf } from './period.ts';
import { monthBefore, stepPeriod, weekKeyOf } from './period.ts';

/**
 * Must be the same day as the faked clock below: it is the expected end of the "last" periods.
 */
const NOW = '2024-05-20';

// Built from local parts, where month 4 is May, so that the local day is the 20th in whatever time
// zone the tests run.
beforeEach(() => vi.useFakeTimers({ now: new Date(2024, 4, 20, 12) }));
// Without this, the time zone stubbed in one test would carry over into the next ones.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

// Several rows sit on a limit: 0 days are raised to 1, 999 cut to 366. 1 January to 1 April 2024
// is 31 + 29 + 31 + 1 = 92 days, the longest range drawn daily; one day more turns monthly.
test.each([
  { key: '2024-02', is: '2024-02', start: '2024-02-01', end: '2024-02-29', drawn: 'daily' },
  { key: '2024-Q2', is: '2024-Q2', start: '2024-04-01', end: '2024-06-30', drawn: 'monthly' },
  { key: '2024', is: '2024', start: '2024-01-01', end: '2024-12-31', drawn: 'monthly' },
  { key: '2020-W53', is: '2020-W53', start: '2020-12-28', end: '2021-01-03', drawn: 'daily' },
  { key: '2021-W53', is: '2022-W01', start: '2022-01-03', end: '2022-01-09', drawn: 'daily' },
  { key: 'last-007d', is: 'last-7d', start: '2024-05-14', end: NOW, drawn: 'daily' },
  { key: 'last-0d', is: 'last-1d', start: NOW, end: NOW, drawn: 'daily' },
  { key: 'last-999d', is: 'last-366d', start: '2023-05-21', end: NOW, drawn: 'monthly' },
  { key: 'last-92d', is: 'last-92d', start: '2024-02-19', end: NOW, drawn: 'daily' },
  { key: 'last-93d', is: 'last-93d', start: '2024-02-18', end: NOW, drawn: 'monthly' },
  { key: '2024-03-10~2024-03-01', is: '2024-03-01~2024-03-10', start: '2024-03-01', end: '2024-03-10', drawn: 'daily' },
  { key: '2024-03-05~2024-03-05', is: '2024-03-05', start: '2024-03-05', end: '2024-03-05', drawn: 'daily' },
  { key: '2024-02-01~2024-02-29', is: '2024-02', start: '2024-02-01', end: '2024-02-29', drawn: 'daily' },
  { key: '2024-01-01~2024-04-01', is: '2024-01-01~2024-04-01', start: '2024-01-01', end: '2024-04-01', drawn: 'daily' },
  {
    key: '2024-01-01~2024-04-02',
    is: '2024-01-01~2024-04-02',
    start: '2024-01-01',
    end: '2024-04-02',
    drawn: 'monthly',
  },
])('$key means $start to $end, drawn $drawn', ({ key, is, start, end, drawn }) => {
  // The year is that of the last day, so 2020-W53, which ends on 2021-01-03, belongs to 2021 here.
  expect(parsePeriod(key)).toMatchObject({ key: is, start, end, granularity: drawn, year: end.slice(0, 4) });
});

// 2024-02-30 has the right form but would roll over to 1 March, which the conversion back to text
// reveals. last-1000d has a digit too many to match, whereas 999 is merely cut.
test.each([
  '',
  '2024-W00',
  '2024-W54',
  '2024-W5',
  '2024-Q5',
  'last-1000d',
  '2024-13',
  '2024-00',
  '2024-02-30',
  '9999',
  '2024-13-01~2024-14-01',
  '2024-01-01~2024-02-01~2024-03-01',
  '0000',
  "2024'; --",
])('%j is no period: the current month shows', key => {
  expect(parsePeriod(key)).toMatchObject({ key: '2024-05', start: '2024-05-01', end: '2024-05-31' });
});

// Months, quarters and years go back by calendar months, so 31 days of March stand against 29 of
// February. The others go back by their own length: ten days from 1 March start on 20 February.
test.each([
  { key: '2024-03', start: '2024-02-01', end: '2024-02-29' },
  { key: '2024-Q1', start: '2023-10-01', end: '2023-12-31' },
  { key: '2024', start: '2023-01-01', end: '2023-12-31' },
  { key: '2024-03-01~2024-03-10', start: '2024-02-20', end: '2024-02-29' },
  { key: 'last-30d', start: '2024-03-22', end: '2024-04-20' },
])('$key is compared with $start to $end', ({ key, start, end }) => {
  expect(previousOf(parsePeriod(key))).toEqual({ start, end });
});

// A range moves by its own number of days, here ten, so neighbours touch without overlapping.
test.each([
  { key: '2024-Q1', back: '2023-Q4', forward: '2024-Q2' },
  { key: '2024-12', back: '2024-11', forward: '2025-01' },
  { key: '2020-W53', back: '2020-W52', forward: '2021-W01' },
  { key: '2024', back: '2023', forward: '2025' },
  { key: '2024-03-01', back: '2024-02-29', forward: '2024-03-02' },
  { key: '2024-03-01~2024-03-10', back: '2024-02-20~2024-02-29', forward: '2024-03-11~2024-03-20' },
  { key: 'last-7d', back: null, forward: null },
])('$key lies between $back and $forward', ({ key, back, forward }) => {
  expect([stepPeriod(key, -1), stepPeriod(key, 1)]).toEqual([back, forward]);
});

// 2021-01-01 is a Friday; the Thursday of its week is 2020-12-31, hence week 53 of 2020.
test('a week belongs to the year of its Thursday', () => {
  expect(['2021-01-01', '2024-12-30', '2024-01-07', '2024-01-08'].map(weekKeyOf)).toEqual([
    '2020-W53',
    '2025-W01',
    '2024-W01',
    '2024-W02',
  ]);
});

test('days are counted whole over a change of the clocks', () => {
  // In Berlin 31 March 2024 has 23 hours and 27 October 25, so counting between local midnights
  // would give fractions instead of 3.
  vi.stubEnv('TZ', 'Europe/Berlin');
  expect([daysBetween('2024-03-30', '2024-04-01'), daysBetween('2024-10-26', '2024-10-28')]).toEqual([3, 3]);
});

test('a view opens with the last month until the fourth', () => {
  expect(['2024-01-02', '2024-01-03', '2024-01-04'].map(defaultPeriodKey)).toEqual(['2023-12', '2023-12', '2024-01']);
});

test('the current month shows its last 31 days, another one all of its own', () => {
  // The first day is 30 days back, which makes 31 with both ends counted. The second call shows
  // that a full date is accepted for its month.
  expect(dailyTimePeriodForBillMonth('2024-05')).toEqual({ start: '2024-04-20', end: '2024-05-20' });
  expect(dailyTimePeriodForBillMonth('2024-02-11')).toEqual({ start: '2024-02-01', end: '2024-02-29' });
});

test('the month before January is in the year before', () => {
  expect(['2026-01', '2026-12'].map(monthBefore)).toEqual(['2025-12', '2026-11']);
});
