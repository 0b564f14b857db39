/*
 * Drives the range reader with a fake engine that records each range it is asked for and hands out
 * prepared answers in call order. The cases cover where a range is cut, which dates are refused,
 * when cutting is skipped, and how the answers of several parts merge into one.
 */
import { expect, test } from 'vitest';
import type { SubscriptionCalendarData, SubscriptionCalendarRequest } from '#page/api/subscriptionCalendar.ts';
import { readSubscriptionCalendarRange } from './readSubscriptionCalendarRange.ts';

/**
 * The default mode is the one that gets cut into parts; any other mode is passed on whole.
 */
const request = (start: string, end: string, mode: SubscriptionCalendarRequest['mode'] = 'summary') => ({
  start,
  end,
  mode,
  toCurrency: 'CNY',
  groupBy: 'total',
  includes: { dimensions: [] },
});

/** Reads a range from an engine that gives these answers in turn, and notes what it was asked. */
async function read(range: SubscriptionCalendarRequest, answers: SubscriptionCalendarData[] = []) {
  const asked: string[] = [];
  let running = 0;
  const data = await readSubscriptionCalendarRange(range, async ({ start, end }) => {
    // The counter is back at 0 only when the previous call has finished. The await below gives an
    // overlapping call time to start, so reading the parts in parallel would fail here.
    expect(running++).toBe(0);
    asked.push(`${start} ${end}`);
    await Promise.resolve();
    running--;
    return answers[asked.length - 1] ?? { entries: [] };
  });
  return { asked, data };
}

// Both ends count: January, February and March 2025 have 90 days, so 3 April is day 93 and still
// fits one part, while 4 April needs a second.
test.each([
  { range: ['2025-01-01', '2025-04-03'], asked: ['2025-01-01 2025-04-03'] },
  { range: ['2025-01-01', '2025-04-04'], asked: ['2025-01-01 2025-04-03', '2025-04-04 2025-04-04'] },
  { range: ['2024-12-31', '2024-12-31'], asked: ['2024-12-31 2024-12-31'] },
  { range: ['2024-10-15', '2025-01-20'], asked: ['2024-10-15 2025-01-15', '2025-01-16 2025-01-20'] },
])('$range is asked for in parts, one after the other', async ({ range: [start, end], asked }) => {
  expect((await read(request(start!, end!))).asked).toEqual(asked);
});

// 2025-02-30 has the right shape but is no real day, 2025-2-03 lacks a zero, and the last pair is
// valid but reversed.
test.each([
  ['2025-02-30', '2025-03-01', 'Invalid calendar date'],
  ['2025-2-03', '2025-03-01', 'Invalid calendar date'],
  ['2025-02-03', '', 'Invalid calendar date'],
  ['2025-03-02', '2025-03-01', 'Invalid calendar range'],
])('from "%s" to "%s" nothing is asked: %s', async (start, end, message) => {
  await expect(read(request(start, end))).rejects.toThrow(message);
});

// As "x" is no date, cutting this range would throw. The answer has to come back unmerged, with
// its total and estimate.
test("a day's own list is asked for as it is", async () => {
  const answer = { entries: [], total: 3, paymentEstimate: 5 };
  const { asked, data } = await read(request('x', 'x', 'resources'), [answer]);
  expect([asked, data]).toEqual([['x x'], answer]);
});

test('of what two parts tell alike the later holds', async () => {
  const day = (date: string, payment: number) => ({ date, currency: 'CNY', payment }) as never;
  const entry = (id: string, date: string, payment: number) => ({ id, month: '2025-04', date, payment }) as never;
  // The range has 94 days and so takes two answers. Both hold 3 April and charge a, whose later
  // versions win. The later a has no date, which sorts it before b, though its earlier date would
  // have put it after. The estimate of 9 disappears because there is more than one part.
  const { data } = await read(request('2025-01-01', '2025-04-04'), [
    {
      days: [day('2025-04-03', 1), day('2025-01-01', 1)],
      entries: [entry('a', '2025-04-02', 1), entry('b', '2025-04-01', 1)],
      asOf: 'then',
      termsAvailable: true,
      paymentEstimate: 9,
    },
    { days: [day('2025-04-03', 2)], entries: [entry('a', '', 2)], asOf: 'now' },
  ]);
  expect(data).toEqual({
    days: [day('2025-01-01', 1), day('2025-04-03', 2)],
    entries: [entry('a', '', 2), entry('b', '2025-04-01', 1)],
    asOf: 'now',
    dataStatus: 'ready',
    termsAvailable: true,
  });
});

test.each([
  { statuses: ['no_data', 'no_data'], status: 'no_data' },
  { statuses: ['no_data', 'no_subscriptions'], status: 'no_subscriptions' },
  { statuses: [undefined, 'no_data'], status: 'no_subscriptions' },
])('parts without charges that say $statuses make "$status"', async ({ statuses, status }) => {
  // An undefined status is left out of the answer altogether; without entries such a part counts
  // as no_subscriptions, which is enough to keep the whole from being no_data.
  const answers = statuses.map(dataStatus => ({ entries: [], ...(dataStatus && { dataStatus }) }));
  expect((await read(request('2025-01-01', '2025-04-04'), answers)).data.dataStatus).toBe(status);
});
