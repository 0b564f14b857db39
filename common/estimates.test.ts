/*
 * Checks how posted and expected amounts are kept apart, from the requests of a cost brief through
 * trends and range totals to sums over several accounts. The clock stands still on 10 March 2024,
 * because costBriefBillingPlan and homeForecast read today's date themselves, while the other
 * functions that need it are handed TODAY. Rows come from two small builders, one for what is
 * posted and one for what is still open, and most expected numbers can be worked out by hand from
 * them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abill, amount } from './billFixtures.ts';
import { aggregateDailyRows, backendRangeEstimate, compositionShareKnown, costBriefBillingPlan } from './estimates.ts';
import {
  type BillRow,
  dailyEstimateTrend,
  homeForecast,
  monthlyOnlyAccounts,
  trendEstimateValues,
} from './estimates.ts';
import { bucketsOf } from './segments.ts';

/**
 * Has to name the same day as the faked clock below: some functions get this string, others ask
 * the clock, and the cases assume that both agree.
 */
const TODAY = '2024-03-10';

// Months count from 0 here, so 2 is March.
beforeEach(() => vi.useFakeTimers({ now: new Date(2024, 2, 10, 12) }));
afterEach(() => vi.useRealTimers());

const posted = (timestamp: string, curr: number, est = 0): BillRow => {
  const amounts = { curr: amount(curr), prev: amount(0), est: amount(est) };
  // Payment and invoice are the same object, so a case may ask for either metric and expect the
  // same numbers.
  return { timestamp, noData: false, payment: amounts, invoice: amounts };
};
/**
 * An open row keeps curr at 0 rather than leaving it out, so only noData tells it from a row on
 * which zero was posted.
 */
const open = (timestamp: string, est: number): BillRow => ({ ...posted(timestamp, 0, est), noData: true });
const days = (start: string, end: string) => bucketsOf({ start, end }, 'daily');

// Here curr and prev count buckets, not money: March 2024 has 31 days and the February before it
// 29. Where prev is 0, no earlier period is compared. Linode has no daily data, so a week, which
// isn't made of whole months, yields neither requests nor buckets.
test.each([
  { key: '2024-03', type: 'AWS', requests: ['2024-02-01 2024-03-31 daily'], curr: 31, prev: 29 },
  { key: '2023-Q4', type: 'AWS', requests: ['2023-07 2023-12 monthly'], curr: 3, prev: 3 },
  { key: '2024-Q1', type: 'AWS', requests: ['2024-01 2024-03 monthly'], curr: 3, prev: 0 },
  { key: '2024-W11', type: 'AWS', requests: ['2024-03-11 2024-03-17 daily'], curr: 7, prev: 0 },
  {
    // February belongs to both: its 9th is the last day of the time before.
    key: '2023-02-10~2023-05-21',
    type: 'AWS',
    requests: [
      '2022-11 2023-01 monthly',
      '2023-02-01 2023-02-09 daily',
      '2023-02-10 2023-02-28 daily',
      '2023-03 2023-04 monthly',
      '2023-05-01 2023-05-21 daily',
    ],
    curr: 4,
    prev: 4,
  },
  { key: '2024-03', type: 'Linode', requests: ['2024-02 2024-03 monthly'], curr: 1, prev: 1 },
  { key: '2024-W10', type: 'Linode', requests: [], curr: 0, prev: 0 },
  { key: '2024-01-01~2024-02-29', type: 'CUSTOMCLOUD', requests: ['2024-01 2024-02 monthly'], curr: 2, prev: 0 },
])('the brief of $type for $key asks for $requests', ({ key, type, requests, curr, prev }) => {
  const plan = costBriefBillingPlan(key, type);
  // For March the two periods form one daily request from 1 February on, since daily plans only
  // move the start back. Plans by month may split into several segments.
  expect(plan.requests.map(({ start, end, granularity }) => `${start} ${end} ${granularity}`)).toEqual(requests);
  expect([plan.currBuckets.length, plan.prevBuckets.length]).toEqual([curr, prev]);
});

test('a trend goes on as far as the engine looks ahead, and a zero for today is no value', () => {
  const rows = [...days('2024-03-01', '2024-03-09').map(day => posted(day, 5)), posted(TODAY, 0)];
  // Today has an estimate of 7 although a zero is posted for it, and the 21 days after it have 6
  // each.
  const ahead = [open(TODAY, 7), ...days('2024-03-11', '2024-03-31').map(day => open(day, 6))];
  const trend = dailyEstimateTrend(rows, ahead, '2024-03-01', '2024-03-31', TODAY);
  // The latest prediction is for the 31st, so the trend runs to the end of the span instead of
  // stopping today.
  expect(trend).toHaveLength(31);
  expect(trend[8]).toMatchObject({ date: '2024-03-09', payment: 5, paymentEST: null, forecast: false });
  // The posted zero is shown as null, yet its row still counts as data, so the estimate of 7 isn't
  // looked up and both values stay empty.
  expect(trend[9]).toMatchObject({ date: TODAY, payment: null, paymentEST: null });
  expect(trend[30]).toMatchObject({ date: '2024-03-31', payment: null, paymentEST: 6, forecast: true });
  // With all estimates at zero no prediction extends the horizon, which falls back to today.
  const none = ahead.map(row => open(row.timestamp, 0));
  expect(dailyEstimateTrend(rows, none, '2024-03-01', '2024-03-31', TODAY).at(-1)!.date).toBe(TODAY);
  // The span up to today has more than 1500 days, and the loop stops at its limit of 1000 points.
  expect(dailyEstimateTrend([], [], '2020-01-01', '2024-03-31', TODAY)).toHaveLength(1000);
});

/**
 * February counts with its posted 100, March, being the current month, with its estimate of 120
 * instead of the 40 posted so far, and April with 110: together 330.
 */
const threeMonths = [posted('2024-02', 100), posted('2024-03', 40, 120), open('2024-04', 110)];
/**
 * The 5th to the 9th are five posted days at 2, the 10th to the 20th eleven open days at 3, which
 * makes 43.
 */
const partOfMarch = days('2024-03-05', '2024-03-20').map(day => (day < TODAY ? posted(day, 2) : open(day, 3)));

// One missing day, here 8 March, makes the whole result null. In the mixed range February counts
// as its monthly 100 and its daily rows are ignored, while March ends after the range and so is
// summed by day: 2 + 100 + 18 + 9 = 129.
test.each([
  { case: 'whole months', months: threeMonths, from: '2024-02-01', to: '2024-04-30', is: 330 },
  { case: 'a past month without data', months: [open('2024-02', 9)], from: '2024-02-01', to: '2024-02-29', is: null },
  {
    case: 'a coming month that is not expected',
    months: [open('2024-04', 0)],
    from: '2024-04-01',
    to: '2024-04-30',
    is: null,
  },
  { case: 'days', daily: partOfMarch, from: '2024-03-05', to: '2024-03-20', is: 5 * 2 + 11 * 3 },
  { case: 'a day missing', daily: partOfMarch.toSpliced(3, 1), from: '2024-03-05', to: '2024-03-20', is: null },
  {
    case: 'a whole month between days',
    months: [posted('2024-02', 100), posted('2024-03', 40, 120)],
    daily: days('2024-01-31', '2024-03-12').map(day => (day < TODAY ? posted(day, 2) : open(day, 3))),
    from: '2024-01-31',
    to: '2024-03-12',
    is: 2 + 100 + 9 * 2 + 3 * 3,
  },
  {
    case: 'a day both posted and open',
    daily: [posted(TODAY, 8), open(TODAY, 3)],
    from: TODAY,
    to: TODAY,
    is: 8,
  },
  {
    case: 'more than 1000 days',
    daily: days('2020-12-01', TODAY).map(day => posted(day, 1)),
    from: '2020-12-01',
    to: TODAY,
    is: 1000,
  },
])('the estimate of a range, $case: $is', ({ months = [], daily = [], from, to, is }) => {
  expect(backendRangeEstimate(months, daily, 'payment', from, to, TODAY)?.total ?? null).toBe(is);
});

test("the home's forecast is the current month's, or none", () => {
  // The row has to be that of the current month: February's isn't found under 2024-03, which gives
  // null rather than its 100.
  expect(homeForecast(threeMonths[1], 'payment')).toBe(120);
  expect(homeForecast(threeMonths[0], 'payment')).toBeNull();
});

// An estimate is shown for a month that isn't over or for a day without data, so the 9 of a past
// month or a posted day is dropped. An estimate of 0 counts as none.
test.each([
  { case: 'a past month', row: posted('2024-02', 5, 9), actual: 5, estimate: null },
  { case: 'the current month', row: posted('2024-03', 5, 9), actual: 5, estimate: 9 },
  { case: 'a posted day', row: posted(TODAY, 5, 9), actual: 5, estimate: null },
  { case: 'a coming day', row: open('2024-03-12', 9), actual: null, estimate: 9 },
  { case: 'a past day without data', row: open('2024-03-02', 0), actual: null, estimate: null },
])('$case draws $actual and $estimate', ({ row, actual, estimate }) => {
  expect(trendEstimateValues(row, 'invoice', TODAY)).toEqual({ actual, estimate });
});

test('a day over all accounts counts only those that report days', () => {
  // The row is spread over the fixture, so its amounts and noData replace the fixture's, and the
  // type decides whether the account reports days.
  const account = (type: string, row: BillRow) =>
    ({ ...abill(row.timestamp, []), ...row, type }) as ReturnType<typeof abill>;
  const day = (timestamp: string, ...accounts: ReturnType<typeof abill>[]) => ({ timestamp, accounts });
  const [past, ahead] = aggregateDailyRows(
    [
      day('2024-03-09', account('AWS', posted('2024-03-09', 5)), account('Linode', posted('2024-03-09', 90))),
      day('2024-03-11', account('AWS', open('2024-03-11', 6)), account('GCP', open('2024-03-11', 1))),
      day('2024-04-01'),
    ],
    ...(['2024-03-01', '2024-03-31', TODAY] as const),
  );
  // Linode's 90 is left out, as it reports only months. The third day lies after the end of the
  // span and is filtered away.
  expect(past).toMatchObject({ noData: false, forecast: false, payment: { curr: amount(5), est: amount(0) } });
  // Nobody has data for this day, so the estimates are summed instead: 6 + 1 = 7.
  expect(ahead).toMatchObject({ noData: true, forecast: true, payment: { curr: amount(0), est: amount(7) } });
});

test('accounts that report only months are summed, and are there only when every month is', () => {
  const month = (timestamp: string, noData: boolean) =>
    abill(timestamp, [], {
      type: 'Linode',
      name: '',
      noData,
      payment: posted(timestamp, 4).payment as never,
    });
  // Both Linode months share the id a1 and add up to 4 + 4 = 8. One month without data is enough
  // to make the account unavailable, and the empty name gives way to the id. The last entry
  // reports days and is skipped.
  expect(monthlyOnlyAccounts([month('2024-01', false), month('2024-02', true), abill('2024-02', [])])).toEqual([
    { id: 'a1', name: 'a1', type: 'Linode', available: false, amount: 8 },
  ]);
});

test('a share is stated only of a whole that holds its parts', () => {
  // The parts may exceed the whole by up to 0.015, so 0.01 too much passes as rounding and 0.02
  // doesn't.
  expect([compositionShareKnown(100, 100.01, true), compositionShareKnown(100, 100.02, true)]).toEqual([true, false]);
  expect(compositionShareKnown(0, 0, true)).toBe(false);
});
