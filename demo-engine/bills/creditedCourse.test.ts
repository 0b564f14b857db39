/*
 * Runs made-up daily charges from October 1, 2026 through creditedCourse and checks which credit
 * shares it assumes for later days. Each case gives the share paid by day, and may change the
 * daily cost or the last known day. The model passed in merely reports the distinct shares it was
 * handed, so the results show which days' credits were carried over to the others.
 */
import { expect, test } from 'vitest';
import { addDays, listDays } from '../days.ts';
import type { ChargeSum } from './charges.ts';
import { creditedCourse } from './creditedCourse.ts';

/**
 * A bare date is parsed as UTC, so the weekday must be read in UTC too.
 */
const isWeekend = (day: string) => [0, 6].includes(new Date(day).getUTCDay());
const date = (day: string) => Number(day.slice(8));

// What they paid of the last two weeks, as far as these tell of the 18th, of the 28th, and of January 2.
test.each([
  { case: 'all', paid: () => 1, expected: [[1], [1], [1]] },
  { case: 'all until yesterday', paid: (day: string) => (day < '2026-12-14' ? 1 : 0), expected: [[0], [0], [0]] },
  { case: 'half until the 9th', paid: (day: string) => (day < '2026-12-10' ? 0.5 : 0), expected: [[0], [0], [0]] },
  {
    case: 'workdays, on a Sunday',
    paid: (day: string) => (isWeekend(day) ? 0 : 1),
    until: '2026-12-06',
    expected: [
      [1, 0],
      [1, 0],
      [1, 0],
    ],
  },
  {
    case: 'all but Sundays and Mondays, where the first is a Tuesday',
    paid: (day: string) => (new Date(day).getUTCDay() > 1 ? 1 : 0),
    until: '2026-12-07',
    expected: [
      [1, 0],
      [1, 0],
      [1, 0],
    ],
  },
  { case: 'each month to the 20th', paid: (day: string) => (date(day) < 21 ? 1 : 0), expected: [[1], [0], [1]] },
  { case: 'each month to the 9th', paid: (day: string) => (date(day) < 10 ? 1 : 0), expected: [[0], [0], [1]] },
  {
    case: 'each month to the 9th, and a little more of the 10th than last time',
    // December 10 pays 0.15, so credits end there and the 1st to the 10th are the model: 9.15 of
    // 10 days, or 0.915 for the days after.
    paid: (day: string) => (date(day) < 10 ? 1 : date(day) > 10 ? 0 : day < '2026-12' ? 0.08 : 0.15),
    expected: [[0], [0], [1, 0.15, 0.915]],
  },
  {
    case: 'for the first time to the 9th',
    paid: (day: string) => (day > '2026-12' && date(day) < 10 ? 1 : 0),
    expected: [[0], [0], [0]],
  },
  {
    case: 'each month to the 4th',
    paid: (day: string) => (date(day) < 5 ? 1 : 0),
    until: '2026-12-03',
    expected: [[0], [0], [1]],
  },
  {
    case: 'all but the end of last month, as where others have followed',
    // October's 3,100 exceeds 1.25 times November's 2,000, so no monthly amount is assumed to run
    // out.
    paid: (day: string) => (day > '2026-11-20' && day < '2026-12' ? 0 : 1),
    expected: [[1], [1], [1]],
  },
  {
    case: '2,000 last month, where use has doubled',
    paid: (day: string) => (date(day) < 21 ? 1 : 0),
    // The last 14 days average 150, so November's 2,000 lasts until about the 13th, not the 20th.
    cost: (day: string) => (day < '2026-12' ? 100 : 200),
    until: '2026-12-07',
    expected: [[0], [0], [1]],
  },
  {
    case: 'a sixth of last month alone',
    paid: (day: string) => (day > '2026-11' && day < '2026-12' ? 1 / 6 : 0),
    until: '2026-12-07',
    expected: [[0], [0], [0]],
  },
  {
    case: 'nothing last month, between others',
    paid: (day: string) => (day > '2026-10-20' && day < '2026-12' ? 0 : 1),
    until: '2026-12-07',
    expected: [
      [0, 1],
      [0, 1],
      [0, 1],
    ],
  },
  {
    case: 'longer than last month',
    // December's 1,400 stays within 1.25 times November's 1,200, so the 12th still counts as the
    // end.
    paid: (day: string) => (day < '2026-12' && date(day) > 12 ? 0 : 1),
    expected: [[0], [0], [1]],
  },
  {
    case: 'half in the second half of each month',
    // Nothing was paid early in November either, so the drop on December 1 is no end.
    paid: (day: string) => (date(day) < 16 ? 0 : 0.5),
    until: '2026-12-06',
    expected: [
      [0.5, 0],
      [0.5, 0],
      [0.5, 0],
    ],
  },
])(
  'what credits are expected to pay after they have paid $case',
  ({ paid, cost = () => 100, until = '2026-12-14', expected }) => {
    const sums = listDays('2026-10-01', until).map(
      bucket => ({ bucket, slot: 0, invoice: cost(bucket), coupon: cost(bucket) * paid(bucket) }) as ChargeSum,
    );
    // One charge a day makes the last 14 charges the last two weeks; shares keep the order of
    // their first day.
    const sharesIn = (charges: readonly ChargeSum[]) => [
      ...new Set(charges.slice(-14).map(({ invoice, coupon }) => coupon / invoice)),
    ];
    const course = creditedCourse(
      sums,
      '2026-12',
      listDays(addDays(until, -13), until),
      charges => () => sharesIn(charges),
    );
    expect(['2026-12-18', '2026-12-28', '2027-01-02'].map(course)).toEqual(expected);
  },
);
