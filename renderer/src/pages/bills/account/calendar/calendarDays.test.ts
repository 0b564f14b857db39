/*
 * Runs the calendar's pure helpers on small literal inputs: the heat levels and signs of days,
 * shortened amounts and the ranking of a day's groups. The bill for the ranking is built once at
 * module level, so its checks share it; the one that needs a day without data spreads it into a
 * copy.
 */
import { expect, test } from 'vitest';
import { abill, amount, group } from '#common/billFixtures.ts';
import type { SubscriptionCalendarDay } from '#page/api/subscriptionCalendar.ts';
import { calendarDayGroupComposition } from './calendarDayGroupComposition.ts';
import { compactCalendarAmount } from '#page/billParts/calendar/compactCalendarAmount.ts';
import { dayMarks } from './dayMarks.ts';
import { heatLevels } from '#page/billParts/calendar/heatLevels.ts';

test.each([
  { amounts: [1, 10, 100], levels: [0, 1, 3] },
  { amounts: [15.17, 601.87], levels: [0, 3] },
  { amounts: [5, 5], levels: [0, 0] },
  { amounts: [0, -3, Number.NaN, 7], levels: [undefined, undefined, undefined, 0] },
  { amounts: [], levels: [] },
])('days of $amounts have the heat levels $levels', ({ amounts, levels }) => {
  // The index serves as the day's key, so a day that gets no level reads back as undefined in its
  // own place instead of shifting the others.
  const heat = heatLevels(amounts.map((value, index) => [`${index}`, value]));
  expect(amounts.map((_, index) => heat.get(`${index}`))).toEqual(levels);
});

test('several charges of a day share one sign', () => {
  const day = (date: string, fields: Partial<SubscriptionCalendarDay>) =>
    ({ date, payment: 5, previousPayment: 0, previousAvailable: true, ...fields }) as SubscriptionCalendarDay;
  // Day 01 mixes first_seen with recurring, and recurring wins. Day 02 mixes first_seen with
  // insufficient_history, and the doubt wins. Day 04 has neither a payment nor subscriptions and
  // gets no sign, while day 05 gets one without a payment because it has subscriptions.
  const marks = dayMarks(
    [
      day('01', {}),
      day('01', { previousPayment: 2 }),
      day('02', {}),
      day('02', { previousAvailable: false }),
      day('03', {}),
      day('04', { payment: 0 }),
      day('05', { payment: 0, hasSubscriptions: true, repeated: true }),
    ],
    'payment',
  );
  expect(Object.fromEntries(marks)).toEqual({
    '01': 'recurring',
    '02': 'insufficient_history',
    '03': 'first_seen',
    '05': 'recurring',
  });
});

// The edges matter here: 999.6 has to come out as 1K and not as 1000, and -0.4 without a minus
// sign.
test.each([
  [999.6, '1K'],
  [12345, '12.3K'],
  [1_500_000, '1.5M'],
  [-42.4, '-42'],
  [-0.4, '0'],
  [Number.NaN, '—'],
])('%d shortens to %s', (value, text) => expect(compactCalendarAmount(value)).toBe(text));

/**
 * Sets the on-demand part explicitly, since that is the part the composition reads.
 */
const onDemand = (total: number) => ({ ...amount(total), onDemand: total });
const bill = abill(
  '2024-03-01',
  ['b', 'z', 'c', 'a'].map((key, index) => {
    const cost = [5, 0, -2, 5][index]!;
    // The estimate is the negated cost, so a mix-up of posted and expected amounts would show in
    // both values and order.
    return group(key, 0, { payment: { curr: onDemand(cost), prev: amount(0), est: onDemand(-cost) } });
  }),
);

test("a day's groups come by amount, then by name; those without one are left out", () => {
  const rows = (...args: Parameters<typeof calendarDayGroupComposition>) =>
    calendarDayGroupComposition(...args).rows.map(({ groupKey, amount: cost }) => `${groupKey.key} ${cost}`);
  // With 5 each, a and b are ordered by key although b comes first in the bill; z costs 0 and
  // drops out.
  expect(rows(bill, 'payment')).toEqual(['a 5', 'b 5', 'c -2']);
  expect(rows(bill, 'payment', true)).toEqual(['c 2', 'a -5', 'b -5']);
  expect(calendarDayGroupComposition({ ...bill, noData: true }, 'payment')).toMatchObject({ rows: [], totalAmount: 0 });
});
