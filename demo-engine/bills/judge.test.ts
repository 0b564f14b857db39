/*
 * Invents daily costs with a known shape, has them judged day by day and compares the flagged days
 * with a list of dates. Costs are plain functions of the date, so that weekends, month ends and
 * holidays fall where the real calendar has them. Such a function becomes an array beside the list
 * of days, and one index then points into the days, the amounts and the calendar alike. The first
 * and last tables judge use, the two tests between them subscriptions; the last goes through
 * verdictOf, where payments and invoices come together.
 */
import { expect, test } from 'vitest';
import { defaultParams } from '#common/defaultParams.ts';
import { listDays } from '../days.ts';
import { verdictOf } from './anomalies.ts';
import { calendarOf, judge } from './judge.ts';

/**
 * A bare date is parsed as midnight UTC, so the weekday must be read in UTC as well, or it would
 * shift with the time zone of the machine.
 */
const isWeekend = (day: string) => [0, 6].includes(new Date(day).getUTCDay());
/**
 * Dates of this form sort as text; both ends belong to the holidays.
 */
const isHoliday = (day: string) => day >= '2025-12-24' && day <= '2026-01-01';
/** Weekends are quieter, and no day is quite like another. */
const usual = (day: string) => (isWeekend(day) ? 300 : 500) + (Number(day.slice(8)) % 7);
/**
 * Even dates cost 7% more, so that costs keep going up and down after a change of level, too.
 */
const uneven = (day: string) => usual(day) * (Number(day.slice(8)) % 2 ? 1 : 1.07);
const inHolidays = (day: string) => usual(day) * (isHoliday(day) ? 0.6 : 1);
/** What a bill adds on the first of each month for all of the month before. */
const taxed = (day: string, last: number) =>
  usual(day) + ({ '2025-12-01': 3000, '2026-01-01': 3300, '2026-02-01': last }[day] ?? 0);
/**
 * Whole numbers, since both dates are midnight UTC; negative before the 6th of January.
 */
const daysSinceFirst = (day: string) => (Date.parse(day) - Date.parse('2026-01-06')) / 86_400_000;
const doubledOn = (doubled: string, costOf: (day: string) => number) => (day: string) =>
  costOf(day) * (day === doubled ? 2 : 1);

test.each([
  {
    case: 'a new fixed price on the day it begins, not on those after it',
    costOf: (day: string) => (day < '2026-01-31' ? 5 : 45),
    told: ['2026-01-31'],
  },
  { case: 'neither weekends nor the days after quiet holidays', costOf: inHolidays, told: [] },
  {
    case: 'a doubled cost on the first Monday after quiet holidays',
    costOf: doubledOn('2026-01-05', inHolidays),
    told: ['2026-01-05'],
  },
  {
    case: 'a doubled cost soon after a lasting change',
    costOf: doubledOn('2026-01-20', day => usual(day) + (day < '2026-01-05' ? 0 : 200)),
    told: ['2026-01-05', '2026-01-20'],
  },
  {
    case: 'a lasting rise once, though no day costs the same',
    // The 13th costs 506 * 2 = 1012, the 14th 500 * 1.07 * 2 = 1070: a further increase that must
    // not be told again.
    costOf: (day: string) => uneven(day) * (day < '2026-01-13' ? 1 : 2),
    told: ['2026-01-13'],
  },
  {
    case: 'a lasting rise that rests at weekends once, not again on Monday',
    costOf: (day: string) => uneven(day) * (day < '2026-01-14' || isWeekend(day) ? 1 : 2),
    told: ['2026-01-14'],
  },
  {
    case: 'a cost that doubles day by day on each of them, once it matters',
    // 51.2 on the 20th is still left out, 102.4 on the 21st is told. The exponent stops at 13, so
    // costs stay at 819.2 from the 24th on. In February the date starts over and they fall to
    // almost nothing, which isn't told either.
    costOf: (day: string) => (day < '2026-01-12' ? 0.1 : 0.1 * 2 ** Math.min(13, Number(day.slice(8)) - 11)),
    told: ['2026-01-21', '2026-01-22', '2026-01-23', '2026-01-24'],
  },
  {
    case: 'a job that runs each Wednesday and at the end of each month only at first',
    costOf: (day: string) =>
      usual(day) *
      (new Date(day).getUTCDay() === 3 || ['2025-11-30', '2025-12-31', '2026-01-31'].includes(day) ? 2 : 1),
    told: ['2025-11-30'],
  },
  {
    case: 'a job on every third day only at first, and another day that costs more still',
    // The comparison with the 6th is needed, as the remainder is zero for earlier days, too, such
    // as three days before. The 25th is 19 days after the 6th, not a multiple of three, so it has
    // the 600 alone.
    costOf: (day: string) =>
      usual(day) + (day >= '2026-01-06' && daysSinceFirst(day) % 3 === 0 ? 400 : 0) + (day === '2026-01-25' ? 600 : 0),
    told: ['2026-01-06', '2026-01-09', '2026-01-25'],
  },
  {
    case: 'a job around the 25th to 28th of each month only at first, and another day that costs as much',
    // The 25th of November has only ten days before it, fewer than the 14 that a verdict on use
    // needs, so the first one told is in December.
    costOf: (day: string) =>
      usual(day) + (['2025-11-25', '2025-12-28', '2026-01-26', '2026-01-29'].includes(day) ? 400 : 0),
    told: ['2025-12-28', '2026-01-29'],
  },
  {
    case: 'a monthly fee only at first, though the other costs grow',
    // The divisor is 30 days in milliseconds: costs grow by 10% in that time, while the fee stays
    // at 70.
    costOf: (day: string) =>
      usual(day) * 1.1 ** ((Date.parse(day) - Date.parse('2025-12-01')) / 2_592_000_000) +
      (day.endsWith('-01') ? 70 : 0),
    told: ['2025-12-01', '2026-01-01'],
  },
  {
    case: 'a tax on the costs of each month only at first',
    // The first of February costs 301 + 3500 = 3801. The lower of the two months before, 501 +
    // 3000 = 3501, allows up to 3851.1 with its 10% on top.
    costOf: (day: string) => taxed(day, 3500),
    told: ['2025-12-01', '2026-01-01'],
  },
  {
    case: 'one that is far higher than the last',
    // Now it is 301 + 5000 = 5301, well beyond those 3851.1.
    costOf: (day: string) => taxed(day, 5000),
    told: ['2025-12-01', '2026-01-01', '2026-02-01'],
  },
  {
    case: 'a doubled cost also on a quiet weekend, and soon after costs have halved',
    costOf: doubledOn('2026-01-24', day => usual(day) * (day < '2026-01-05' ? 2 : 1)),
    told: ['2026-01-24'],
  },
])('told is $case', ({ costOf, told }) => {
  // The first 14 days serve as history only; the 29th of November is the earliest that can be
  // told.
  const days = listDays('2025-11-15', '2026-02-02');
  const calendar = calendarOf(
    days,
    days.map(() => false),
  );
  const amounts = days.map(costOf);
  // Today is given as the day after the last one, because a day that is still today is never told.
  const flagged = days.filter(
    (_, index) => judge(calendar, amounts, index, 'onDemand', defaultParams, '2026-02-03').isAnomaly,
  );
  expect(flagged).toEqual(told);
});

test('a subscription that renews on the 31st is nothing new at the end of a shorter month, unlike another one', () => {
  const days = listDays('2026-10-15', '2027-04-30');
  const calendar = calendarOf(
    days,
    days.map(() => false),
  );
  const renewed = ['2026-10-31', '2026-11-30', '2026-12-31', '2027-01-31', '2027-02-28', '2027-03-31', '2027-04-30'];
  // The last renewal and the additional 200 share a day, 700 in all, so the excess has to stand
  // out from a charge that is expected there.
  const amounts = days.map(day => (renewed.includes(day) ? 500 : 0) + (day === '2027-04-30' ? 200 : 0));
  const flagged = days.filter(
    (day, index) =>
      day > '2027-01-31' && judge(calendar, amounts, index, 'subscription', defaultParams, '2027-05-01').isAnomaly,
  );
  expect(flagged).toEqual(['2027-04-30']);
});

test('what an account pays each month is nothing new in its first bills, nor after a month without bills', () => {
  const days = listDays('2026-08-15', '2027-02-15');
  // Bills begin in the middle of October, and December has none at all.
  const isMissing = (day: string) => day < '2026-10-16' || day.startsWith('2026-12');
  const calendar = calendarOf(days, days.map(isMissing));
  const others: Record<string, number> = { '2026-10-20': -50, '2027-02-05': 200 };
  const costOf = (day: string) => (day.endsWith('-05') ? 500 : 0) + (others[day] ?? 0);
  // A missing day has an amount of zero like a free one; only the calendar tells them apart.
  const amounts = days.map(day => (isMissing(day) ? 0 : costOf(day)));
  const flagged = days.filter(
    (_, index) => judge(calendar, amounts, index, 'subscription', defaultParams, '2027-02-16').isAnomaly,
  );
  expect(flagged).toEqual(['2027-02-05']);
});

test.each([
  { case: 'credits that paid for everything', share: 0 },
  { case: 'a discount', share: 0.5 },
])('after $case payments are told on the first day, and then where costs are unusual', ({ share }) => {
  const days = listDays('2025-11-15', '2026-02-02');
  const calendar = calendarOf(
    days,
    days.map(() => false),
  );
  const costOf = doubledOn('2026-01-20', day => (isWeekend(day) ? 600 : 500) + (Number(day.slice(8)) % 7));
  const none = days.map(() => 0);
  const invoiced = days.map(costOf);
  // Invoices don't change on the 8th of January, only the part of them that is to be paid, so that
  // day stands out in payments alone.
  const payable = days.map((day, index) => invoiced[index]! * (day < '2026-01-08' ? share : 0.9));
  const series = {
    payment: { onDemand: payable, subscription: none },
    invoice: { onDemand: invoiced, subscription: none },
  };
  const paid = payable.map(onDemand => ({ onDemand, subscription: 0 }));
  const flagged = days.flatMap((day, index) => {
    const { range } = verdictOf(calendar, { series, paid }, index, defaultParams, '2026-02-03').payment.onDemand;
    return range.isAnomaly ? [[day, range.curr]] : [];
  });
  // The amounts come back unrounded, hence the same products here: 501 is the usual cost of the
  // 8th, 1012 twice the 506 of the 20th.
  expect(flagged).toEqual([
    ['2026-01-08', 501 * 0.9],
    ['2026-01-20', 1012 * 0.9],
  ]);
});
