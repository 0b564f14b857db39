import type { Queries } from '../database.ts';
import { addDays, lastDayOf, monthEarlier } from '../days.ts';
import { sumCharges, type ChargeSum } from './charges.ts';
import type { Item } from './items.ts';
import { Sums } from './money.ts';

/** The expected charges of a day, by slot; slots without any are missing. */
export type Forecast = (day: string) => Map<number, Sums>;

const recentWeeks = 2;

/**
 * What is to be expected after the last posted day: by use, what the same weekday cost in the last two weeks on average;
 * by the month, what was charged on the same date a month ago. Only what still runs is expected to go on.
 */
export async function forecastOf(
  queries: Queries,
  accounts: readonly number[],
  postedUntil: string,
  items: readonly Item[],
  slots: readonly number[],
): Promise<Forecast> {
  const running = items.flatMap((item, index) =>
    item.cadence !== 'once' && item.lastDay > postedUntil ? [{ item, slot: slots[index]! }] : [],
  );
  // No longer than a month, so that each date occurs once.
  const start = addDays(monthEarlier(postedUntil), 1);
  const span = { accounts, start, end: postedUntil, by: 'daily' } as const;
  // Each slot stands four times: by use or subscription, daily or monthly.
  const sums = await sumCharges(
    queries,
    span,
    running.map(({ item }) => item),
    running.map(({ item, slot }) => slot * 4 + (item.subscription ? 2 : 0) + (item.cadence === 'month' ? 1 : 0)),
  );

  const weekdays = Array.from({ length: 7 }, () => new Map<number, Sums>());
  const monthly: ChargeSum[] = [];
  const recent = addDays(postedUntil, -7 * recentWeeks);
  for (const sum of sums) {
    if (sum.slot % 2 === 1) monthly.push(sum);
    else if (sum.bucket > recent) addTo(weekdays[weekdayOf(sum.bucket)]!, sum, 1 / recentWeeks);
  }
  return day => {
    const expected = new Map<number, Sums>();
    for (const [slot, average] of weekdays[weekdayOf(day)]!) {
      const sum = new Sums();
      sum.addAll(average);
      expected.set(slot, sum);
    }
    const date = Number(day.slice(8));
    const lastDate = Number(lastDayOf(day.slice(0, 7)).slice(8));
    for (const sum of monthly) if (Math.min(Number(sum.bucket.slice(8)), lastDate) === date) addTo(expected, sum, 1);
    return expected;
  };
}

const weekdayOf = (day: string) => new Date(day).getUTCDay();

function addTo(slots: Map<number, Sums>, sum: ChargeSum, times: number): void {
  const slot = Math.floor(sum.slot / 4);
  const known = slots.get(slot) ?? new Sums();
  known.add({ ...sum, resources: 0, charges: 0 }, sum.slot % 4 >= 2, times);
  slots.set(slot, known);
}
