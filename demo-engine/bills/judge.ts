import type { AnomalyRange, OnDemandAlgoParams, SubscriptionAlgoParams } from '#common/billRecords.ts';
import { addDays, monthEarlier } from '../days.ts';

export type ChargeType = 'onDemand' | 'subscription';
export type AlgoParams = { onDemand: OnDemandAlgoParams; subscription: SubscriptionAlgoParams };

/** So many days before a day may be asked about. */
export const lookback = 93;

/** The days of a series of amounts, which many series share. */
export type Calendar = {
  days: readonly string[];
  missing: readonly boolean[];
  weekend: readonly boolean[];
  /** The same date in the months before, as places in the series. */
  monthsBefore: (index: number) => number[];
};

export function calendarOf(days: readonly string[], missing: readonly boolean[]): Calendar {
  const places = new Map(days.map((day, index) => [day, index]));
  const months = days.map(day => {
    const found: number[] = [];
    for (let date = monthEarlier(day); places.has(date); date = monthEarlier(date)) found.push(places.get(date)!);
    return found;
  });
  const weekend = days.map(day => [0, 6].includes(new Date(day).getUTCDay()));
  return { days, missing, weekend, monthsBefore: index => months[index]! };
}

type Band = { expected: number; upper: number; lower: number };

/** The verdict on one day, by the days before it alone: so it never depends on the period that was asked for. */
export function judge(
  calendar: Calendar,
  amounts: readonly number[],
  index: number,
  chargeType: ChargeType,
  params: AlgoParams,
  today: string,
): AnomalyRange {
  // Given as the bill has them: of two rounded amounts the difference may be a cent off.
  const given = { curr: amounts[index]!, prev: amounts[index - 1] ?? 0 };
  const [curr, prev] = [cents(given.curr), cents(given.prev)];
  const bySubscription = chargeType === 'subscription' || params.onDemand.useSubscriptionAlgo;
  // The day after a gap has nothing to be compared with.
  const comparable = !calendar.missing[index] && !calendar.missing[index - 1];
  const band =
    comparable &&
    (bySubscription
      ? usualCharges(calendar, amounts, index, params.subscription)
      : usualUse(calendar, amounts, index, params.onDemand));
  if (!band) return { isAnomaly: false, skipped: true, ...given, expected: 0, upper: 0, lower: 0 };
  const [expected, upper, lower] = [cents(band.expected), cents(band.upper), cents(band.lower)];
  const told = bySubscription
    ? isToldSubscription(curr, upper, params.subscription)
    : isToldUse(curr, prev, upper, lower, params.onDemand);
  // Today's bill still grows: whatever is high already is told tomorrow.
  const isAnomaly = told && calendar.days[index] !== today;
  return { isAnomaly, skipped: !isAnomaly && curr > upper, ...given, expected, upper, lower };
}

function isToldUse(curr: number, prev: number, upper: number, lower: number, params: OnDemandAlgoParams): boolean {
  const increase = cents(curr - prev);
  if (curr < lower) return params.allowDecrease && -increase >= params.minIncreaseThreshold;
  if (curr <= upper || curr <= params.minThreshold) return false;
  if (increase > 0 && increase < params.minIncreaseThreshold) return false;
  return increase >= 0 || params.allowDecrease;
}

function isToldSubscription(curr: number, upper: number, params: SubscriptionAlgoParams): boolean {
  if (curr < 0) return params.allowNegative;
  return curr > upper && !(params.max > 0 && curr < params.max);
}

const season = 28;
const leastHistory = 14;

/** Use stays near its level, which differs between weekends and other days. */
function usualUse(
  { missing, weekend, monthsBefore }: Calendar,
  amounts: readonly number[],
  index: number,
  { newNormalDays, sensitivity }: OnDemandAlgoParams,
): Band | undefined {
  const before: number[] = [];
  const levelDays = Math.max(1, newNormalDays || 7) * 2 - 1;
  const wanted = Math.max(season, levelDays);
  for (let place = index - 1; place >= 0 && before.length < wanted; place--) if (!missing[place]) before.push(place);
  if (before.length < leastHistory) return undefined;
  const recent = before.slice(0, season);
  const usually = median(recent.filter(place => !weekend[place]).map(place => amounts[place]!));
  const atWeekends = median(recent.filter(place => weekend[place]).map(place => amounts[place]!));
  const factor = usually > 0 && atWeekends > 0 ? atWeekends / usually : 1;
  const plain = (place: number) => (weekend[place] ? amounts[place]! / factor : amounts[place]!);
  // Half of these days and one more make a new level the usual one.
  const level = median(before.slice(0, levelDays).map(plain));
  const stray = median(recent.map(place => Math.abs(plain(place) - level)));
  const expected = level * (weekend[index] ? factor : 1);
  const spread = Math.max(stray * 4, Math.abs(expected) * 0.08) * (sensitivity / 100);
  // What came on this date in both of the last months is usual, too.
  const monthly = monthsBefore(index).slice(0, 2);
  const recurring = monthly.length === 2 ? Math.min(...monthly.map(place => amounts[place]!)) * 1.1 : 0;
  return {
    expected: Math.max(expected, recurring / 1.1),
    upper: Math.max(expected + spread, recurring),
    lower: Math.max(0, expected - spread),
  };
}

/** Subscriptions are charged on the same date of each month. */
function usualCharges(
  { monthsBefore }: Calendar,
  amounts: readonly number[],
  index: number,
  { windowSize, trendSensitivity }: SubscriptionAlgoParams,
): Band | undefined {
  const before = monthsBefore(index).slice(0, Math.max(1, Math.round(windowSize / 30)));
  if (before.length === 0) return undefined;
  const charged = before.map(place => amounts[place]!);
  const room = (trendSensitivity / 100) * 0.1;
  const [most, least] = [Math.max(...charged), Math.min(...charged)];
  return { expected: charged[0]!, upper: most + Math.abs(most) * room, lower: least - Math.abs(least) * room };
}

function median(values: readonly number[]): number {
  if (values.length === 0) return 0;
  const sorted = Float64Array.from(values).sort();
  const middle = sorted.length >> 1;
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2;
}

const cents = (value: number) => Math.round(value * 100) / 100;

/** Where the series of a period must begin. */
export const historyStart = (start: string) => addDays(start, -lookback);
