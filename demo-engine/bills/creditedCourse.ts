import { addDays, addMonths } from '../days.ts';
import type { ChargeSum } from './charges.ts';

/**
 * Credits that an account has used up pay for nothing more. Where they had been used up last month, too, and came back on the
 * first of this one, they last until the same date, and come back on the next first. Odd slots are charged by the month. `sums`:
 * of this month and the two before it.
 */
export function creditedCourse<Expected>(
  sums: readonly ChargeSum[],
  month: string,
  courseWith: (sums: readonly ChargeSum[]) => (day: string) => Expected,
): (day: string) => Expected {
  // Credits often leave out what is charged by the month: on its day they would seem to be used up.
  const byUse = sums.filter(({ slot, invoice }) => !(slot & 1) && invoice > 0);
  const days = [...Map.groupBy(byUse, ({ bucket }) => bucket)]
    .filter(([day]) => day >= addDays(`${addMonths(month, -1)}-01`, -6))
    .map(([day, charges]): CreditedDay => [day, shareOf(charges)])
    .sort(([one], [other]) => (one < other ? -1 : 1));
  const creditedAs = (isModel: (day: string) => boolean) => courseWith(withCreditsOf(sums, byUse, isModel));

  const until = creditedUntil(days);
  // Of the day on which they end they pay a part, which says nothing of later ones.
  const isEnding = until && until === days.at(-2)![0] && days.at(-1)![1] > 0.1;
  const [before, now] = [days.filter(([day]) => day < month), days.filter(([day]) => day > month)];
  // Discounts that grow with a month's use begin anew on each first.
  const isAnew =
    !!until &&
    until === before.at(-1)?.[0] &&
    meanOf(before.filter(([day]) => day.slice(8) <= now.at(-1)![0].slice(8))) - meanOf(now) < 0.1;
  const ended = isEnding || isAnew ? undefined : until;
  const since = now.filter(([day]) => !ended || day <= ended);
  const usedUp = creditedUntil(before);
  const without = before.filter(([day]) => !!usedUp && day > usedUp);
  if (!usedUp || since.length === 0 || !isPaidMore(since, without)) {
    return ended ? creditedAs(day => day > ended) : courseWith(sums);
  }
  const last = ended ?? usedUp;
  const back = creditedAs(day => since.some(([other]) => other === day));
  // A monthly amount pays the most where it is used up. Other credits have followed those that were: nobody knows for how long.
  const paidIn = (months: number) =>
    totalOf(
      byUse.filter(({ bucket }) => bucket.startsWith(addMonths(month, months))),
      'coupon',
    );
  if (!ended && Math.max(paidIn(-2), paidIn(0)) > paidIn(-1) * 1.25) return back;
  const gone = creditedAs(day => day > last && (!!ended || day < month));
  return day => (day.slice(8) > last.slice(8) || (ended && day.startsWith(month)) ? gone(day) : back(day));
}

/** A day, and which part of its invoice credits have paid. */
type CreditedDay = [day: string, share: number];

const meanOf = (days: readonly CreditedDay[]) => days.reduce((sum, [, share]) => sum + share, 0) / days.length;

/** Whether credits have paid clearly more of each of some days than of any other. */
const isPaidMore = (days: readonly CreditedDay[], others: readonly CreditedDay[]) =>
  Math.min(...days.map(([, share]) => share)) - Math.max(...others.map(([, share]) => share)) > 0.1;

/**
 * The last day before credits paid less than in the whole week up to it, since they may do so at weekends alone, or than since the
 * first, if they had come then: they had paid less in all of the week before.
 */
const creditedUntil = (days: readonly CreditedDay[]): string | undefined =>
  days.slice(0, -1).findLast(([last], index) => {
    const week = days.slice(Math.max(0, index - 6), index + 1);
    const since = week.filter(([day]) => day > last.slice(0, 7));
    const before = days.filter(([day]) => day < last.slice(0, 7)).slice(-7);
    const hasCome = since.length < week.length && isPaidMore(since, before);
    return isPaidMore(hasCome ? since : week, days.slice(index + 1));
  })?.[0];

/** What the charges of all days would cost with the credits of some. */
function withCreditsOf(
  sums: readonly ChargeSum[],
  byUse: readonly ChargeSum[],
  isModel: (day: string) => boolean,
): readonly ChargeSum[] {
  const models = byUse.filter(({ bucket }) => isModel(bucket));
  const whole = shareOf(models);
  const shares = new Map([...Map.groupBy(models, ({ slot }) => slot)].map(([slot, list]) => [slot, shareOf(list)]));
  return sums.map(sum => {
    if (isModel(sum.bucket) || sum.invoice <= 0) return sum;
    const share = shares.get(sum.slot) ?? whole;
    return { ...sum, coupon: sum.slot & 1 ? Math.min(sum.coupon, sum.invoice * share) : sum.invoice * share };
  });
}

/** Which part of their invoices is taken off charges. */
const shareOf = (charges: readonly ChargeSum[]): number => totalOf(charges, 'coupon') / totalOf(charges, 'invoice');

const totalOf = (charges: readonly ChargeSum[], part: 'invoice' | 'coupon'): number =>
  charges.reduce((sum, charge) => sum + charge[part], 0);
