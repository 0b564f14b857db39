import { addDays, addMonths } from '../days.ts';
import type { ChargeSum } from './charges.ts';

/**
 * Credits that an account has used up pay for nothing more. Where they had been used up last month, too, and came back on the
 * first of this one, they come back on each first, and pay as much as last time. Odd slots are charged by the month. `sums`: of
 * this month and the two before it; `recent`: the days that tell what one costs.
 */
export function creditedCourse<Expected>(
  sums: readonly ChargeSum[],
  month: string,
  recent: readonly string[],
  courseWith: (sums: readonly ChargeSum[]) => (day: string) => Expected,
): (day: string) => Expected {
  // Credits often leave out what is charged by the month: on its day they would seem to be used up.
  const byUse = sums.filter(({ slot, invoice }) => !(slot & 1) && invoice > 0);
  const days = [...Map.groupBy(byUse, ({ bucket }) => bucket)]
    .map(([day, charges]) => ({ day, invoice: totalOf(charges, 'invoice'), coupon: totalOf(charges, 'coupon') }))
    .sort((one, other) => (one.day < other.day ? -1 : 1));
  const creditedAs = (models: readonly Day[]) => courseWith(withCreditsOf(sums, byUse, models));
  const lastMonth = addMonths(month, -1);
  // With the week up to the first of last month. What credits paid before that has ended long ago.
  const before = days.filter(({ day }) => day < month && day >= addDays(`${lastMonth}-01`, -6));
  const now = days.filter(({ day }) => day > month);

  const ended = endOf(before, now);
  const since = now.filter(({ day }) => !ended || day <= ended);
  const usedUp = creditedUntil(before);
  const without = before.filter(({ day }) => !!usedUp && day > usedUp);
  const gone = creditedAs(ended ? days.filter(({ day }) => day > ended) : without);
  // The day on which they end may hardly have had more of them than the one last month.
  const whole = ended && since.length > 1 ? since.slice(0, -1) : since;
  if (!usedUp || since.length === 0 || !isPaidMore(whole, without)) return ended ? gone : courseWith(sums);

  const back = creditedAs(since);
  const paid = (from: string, until: string) =>
    totalOf(
      days.filter(({ day }) => day >= from && day <= until),
      'coupon',
    );
  // A monthly amount pays the most where it is used up. Other credits have followed those that were: nobody knows for how long.
  const most = Math.max(paid(addMonths(month, -2), lastMonth), totalOf(now, 'coupon'));
  if (!ended && most > paid(lastMonth, month) * 1.25) return back;
  const lately = days.filter(({ day }) => recent.includes(day));
  const perDay = (totalOf(lately, 'invoice') / recent.length) * shareOf(since);
  const lastDate = ended ? Number(ended.slice(8)) : Math.round(paid(lastMonth, usedUp) / perDay);
  return day => (Number(day.slice(8)) > lastDate || (ended && day.startsWith(month)) ? gone(day) : back(day));
}

type Charged = Pick<ChargeSum, 'invoice' | 'coupon'>;
type Day = Charged & { day: string };

/** The last day on which credits paid, if they have ended. */
function endOf(before: readonly Day[], now: readonly Day[]): string | undefined {
  const days = [...before, ...now];
  const until = creditedUntil(days);
  // Of the day on which they end they pay a part, which says nothing of later ones.
  if (!until || (until === days.at(-2)!.day && shareOf(days.slice(-1)) > 0.1)) return undefined;
  // Discounts that grow with a month's use begin anew on each first.
  const sameDates = before.filter(({ day }) => day > until.slice(0, 7) && day.slice(8) <= days.at(-1)!.day.slice(8));
  return until === before.at(-1)?.day && shareOf(sameDates) - shareOf(now) < 0.1 ? undefined : until;
}

/** Whether credits have paid clearly more of each of some days than of any other. */
const isPaidMore = (days: readonly Day[], others: readonly Day[]) =>
  Math.min(...days.map(day => shareOf([day]))) - Math.max(...others.map(day => shareOf([day]))) > 0.1;

/**
 * The last day before credits paid less than in the whole week up to it, since they may do so at weekends alone, or than since the
 * first, if they had come then: they had paid less in all of the week before.
 */
const creditedUntil = (days: readonly Day[]): string | undefined =>
  days.slice(0, -1).findLast(({ day: last }, index) => {
    const week = days.slice(Math.max(0, index - 6), index + 1);
    const since = week.filter(({ day }) => day > last.slice(0, 7));
    const before = days.filter(({ day }) => day < last.slice(0, 7)).slice(-7);
    const hasCome = since.length < week.length && isPaidMore(since, before);
    return isPaidMore(hasCome ? since : week, days.slice(index + 1));
  })?.day;

/** What the charges of all days would cost with the credits of some. */
function withCreditsOf(
  sums: readonly ChargeSum[],
  byUse: readonly ChargeSum[],
  models: readonly Day[],
): readonly ChargeSum[] {
  const modelDays = new Set(models.map(({ day }) => day));
  const charges = byUse.filter(({ bucket }) => modelDays.has(bucket));
  const whole = shareOf(charges);
  const shares = new Map([...Map.groupBy(charges, ({ slot }) => slot)].map(([slot, list]) => [slot, shareOf(list)]));
  return sums.map(sum => {
    if (modelDays.has(sum.bucket) || sum.invoice <= 0) return sum;
    const share = shares.get(sum.slot) ?? whole;
    return { ...sum, coupon: sum.slot & 1 ? Math.min(sum.coupon, sum.invoice * share) : sum.invoice * share };
  });
}

/** Which part of their invoices is taken off charges. */
const shareOf = (charges: readonly Charged[]): number => totalOf(charges, 'coupon') / totalOf(charges, 'invoice');

const totalOf = (charges: readonly Charged[], part: keyof Charged): number =>
  charges.reduce((sum, charge) => sum + charge[part], 0);
