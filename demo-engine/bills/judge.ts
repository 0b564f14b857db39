import type { AnomalyRange, OnDemandAlgoParams, SubscriptionAlgoParams } from '#common/billRecords.ts';
import { addDays, lastDayOf, monthEarlier } from '../days.ts';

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
    : isToldUse(curr, prev, upper, lower, params.onDemand) &&
      !(curr > upper && isToldBefore(calendar, amounts, index, params.onDemand));
  // Today's bill still grows: whatever is high already is told tomorrow.
  const isAnomaly = told && calendar.days[index] !== today;
  return { isAnomaly, skipped: !isAnomaly && curr > upper, ...given, expected, upper, lower };
}

function isToldUse(curr: number, prev: number, upper: number, lower: number, params: OnDemandAlgoParams): boolean {
  const increase = cents(curr - prev);
  if (curr < lower) return params.allowDecrease && -increase >= params.minIncreaseThreshold;
  if (curr <= upper || curr <= params.minThreshold) return false;
  // What stays as high as the day before was told when it rose.
  return increase < 0 ? params.allowDecrease : increase >= params.minIncreaseThreshold;
}

/**
 * Whether one of the days before has told of the same rise: costs have stayed unusual since, and are hardly higher now. No
 * two days cost the same, so that a lasting rise would else be told again with every second one.
 */
function isToldBefore(
  calendar: Calendar,
  amounts: readonly number[],
  index: number,
  params: OnDemandAlgoParams,
): boolean {
  const today = usualUse(calendar, amounts, index, params);
  if (!today) return false;
  const room = today.expected > 0 ? Math.min(today.upper / today.expected, 1.5) : 1.5;
  const plain = (place: number) => amounts[place]! / (calendar.weekend[place] ? today.weekendFactor : 1);
  const told: number[] = [];
  for (let place = index - 1; place > 0 && place >= index - newNormal(params); place--) {
    if (calendar.missing[place]) continue;
    const band = usualUse(calendar, amounts, place, params);
    const [curr, prev] = [amounts[place]!, amounts[place - 1]!];
    // What rests at weekends isn't over then.
    if (band && curr <= band.upper && calendar.weekend[place] && !calendar.weekend[index]) continue;
    if (!band || curr <= band.upper) break;
    if (!calendar.missing[place - 1] && isToldUse(curr, prev, band.upper, band.lower, params))
      told.unshift(plain(place));
  }
  // Of those that would have been told only the ones that rose further were.
  const highest = told.reduce((most, amount) => (amount > most * room ? amount : most), 0);
  return plain(index) <= highest * room;
}

function isToldSubscription(curr: number, upper: number, params: SubscriptionAlgoParams): boolean {
  if (curr < 0) return params.allowNegative;
  return curr > upper && !(params.max > 0 && curr < params.max);
}

const newNormal = ({ newNormalDays }: OnDemandAlgoParams) => Math.max(1, newNormalDays || 7);

const season = 28;
/** With fewer days before it none is judged by its use. */
export const leastHistory = 14;

/** Use stays near its level, which differs between weekends and other days. */
function usualUse(
  calendar: Calendar,
  amounts: readonly number[],
  index: number,
  params: OnDemandAlgoParams,
): (Band & { weekendFactor: number }) | undefined {
  const { missing, weekend } = calendar;
  const before: number[] = [];
  const levelDays = newNormal(params) * 2 - 1;
  const wanted = Math.max(season, levelDays);
  for (let place = index - 1; place >= 0 && before.length < wanted; place--) if (!missing[place]) before.push(place);
  if (before.length < leastHistory) return undefined;
  const recent = before.slice(0, season);
  const usually = median(recent.filter(place => !weekend[place]).map(place => amounts[place]!));
  const atWeekends = median(recent.filter(place => weekend[place]).map(place => amounts[place]!));
  const factor = usually > 0 && atWeekends > 0 ? atWeekends / usually : 1;
  const plain = before.map(place => (weekend[place] ? amounts[place]! / factor : amounts[place]!));
  // Half of these days and one more make a new level the usual one.
  const level = median(plain.slice(0, levelDays));
  // What was usual before a quiet week still is after it.
  const earlier = median(plain);
  const strayFrom = (other: number) =>
    median(plain.slice(0, season).map(amount => Math.min(Math.abs(amount - level), Math.abs(amount - other))));
  // The way from one level to another is no stray: else a doubled cost would pass for weeks after a new price or a
  // holiday. By chance alone days lie nearer to one of two levels than to a single one, hence the half more.
  const stray = Math.min(strayFrom(level), strayFrom(earlier) * 1.5);
  const onThisDay = weekend[index] ? factor : 1;
  const [expected, other] = [level * onThisDay, earlier * onThisDay];
  // What is new may cost the same at weekends, which then differ less from other days than they did.
  const alike = median(
    before.slice(0, levelDays).flatMap(place => (weekend[place] === weekend[index] ? amounts[place]! : [])),
  );
  const spread = Math.max(stray * 4, Math.abs(expected) * 0.08) * (params.sensitivity / 100);
  const usual = Math.max(expected, other, alike) + spread;
  const band = {
    expected,
    upper: usual,
    lower: Math.max(0, Math.min(expected, other) - spread),
    weekendFactor: factor,
  };
  if (amounts[index]! <= usual) return band;
  // A job adds the same to a weekend as to any other day, and a monthly fee to the costs of a time when they were lower.
  const peakOn = (place: number) => {
    // An organisation may have an amount for a day of which it knows no bill: beside unknown days any would stand out.
    if (missing[place]) return 0;
    const plainDay = Math.min(level * (weekend[place] ? factor : 1), usuallyAround(calendar, amounts, place, index));
    const amount = amounts[place]! + expected - plainDay;
    return amount > usual ? amount : 0;
  };
  const recurring = recurringPeak(calendar, amounts, index, peakOn);
  if (recurring === 0) return band;
  const monthly = monthlyPeak(calendar, amounts, index, peakOn) * (1 + 0.08 * (params.sensitivity / 100));
  return { ...band, expected: recurring, upper: Math.max(recurring + spread, monthly) };
}

/** What stood out before is usual, too, where it comes again and again, as a backup does. */
function recurringPeak(
  calendar: Calendar,
  amounts: readonly number[],
  index: number,
  peakOn: (place: number) => number,
): number {
  const twice = (places: readonly number[]) => places.map(peakOn).sort((one, other) => other - one)[1] ?? 0;
  const onSameDays = sameDays(calendar, index).map(places =>
    twice(places.filter(place => peakOn(place) > 0 && standsOut(calendar, amounts, place))),
  );
  return Math.max(...onSameDays, twice(lastOfRhythm(calendar, index, peakOn)));
}

/**
 * The higher of two months' peaks on this date, unless it was far higher: then it was unusual itself. A tax or a support fee
 * follows the costs of its month, which differ by more than those of a day.
 */
function monthlyPeak(
  calendar: Calendar,
  amounts: readonly number[],
  index: number,
  peakOn: (place: number) => number,
): number {
  const places = calendar.monthsBefore(index).slice(0, 2);
  const peaks = places.map(place => (standsOut(calendar, amounts, place) ? peakOn(place) : 0));
  const [least = 0, most = 0] = peaks.sort((one, other) => one - other);
  return most > least * 1.25 ? least : most;
}

/**
 * Two of the last peaks, if this day comes as long after them as they did, or all around the same date of a month. Among the
 * last three one may be an anomaly that has nothing to do with the others.
 */
function lastOfRhythm({ monthsBefore }: Calendar, index: number, peakOn: (place: number) => number): number[] {
  const last: number[] = [];
  const first = Math.max(0, index - lookback);
  for (let place = index - 1; place >= first && last.length < 3; place--) if (peakOn(place) > 0) last.push(place);
  const isNear = (place: number, months: number) => Math.abs(place - monthsBefore(index)[months]!) <= 3;
  const isRhythm = ([one, other]: readonly number[]) =>
    other !== undefined &&
    ((index - one! > 2 && index - one! === one! - other) || (isNear(one!, 0) && isNear(other, 1)));
  return [last.slice(0, 2), last.slice(1), [last[0]!, ...last.slice(2)]].find(isRhythm) ?? [];
}

/** Days that this one may repeat: the same date, or the last, of two months, and the same weekday of three weeks. */
function sameDays({ days, monthsBefore }: Calendar, index: number): number[][] {
  const monthEndBefore = (place: number) => place - Number(days[place]?.slice(8));
  const isMonthEnd = days[index] === lastDayOf(days[index]!.slice(0, 7));
  const monthEnds = isMonthEnd ? [monthEndBefore(index), monthEndBefore(monthEndBefore(index))] : [];
  return [monthsBefore(index).slice(0, 2), monthEnds, [index - 7, index - 14, index - 21]].map(places =>
    places.filter(place => place >= 0),
  );
}

/** What the weekends, or the other days, around a day cost: those before `end`. */
function usuallyAround(
  { missing, weekend }: Calendar,
  amounts: readonly number[],
  place: number,
  end = place + 7,
): number {
  const around: number[] = [];
  for (let day = Math.max(0, place - 7); day < Math.min(place + 7, end); day++) {
    if (!missing[day] && weekend[day] === weekend[place]) around.push(amounts[day]!);
  }
  return median(around);
}

/** Whether a day cost more than those around it. */
const standsOut = (calendar: Calendar, amounts: readonly number[], place: number): boolean =>
  amounts[place]! > usuallyAround(calendar, amounts, place) * 1.08;

/**
 * Subscriptions are charged on the same date of each month, on the last day of one that lacks it. Before an account's first bill,
 * and where bills are missing, nobody knows what was charged: that isn't nothing.
 */
function usualCharges(
  { days, missing, monthsBefore }: Calendar,
  amounts: readonly number[],
  index: number,
  { windowSize, trendSensitivity }: SubscriptionAlgoParams,
): Band | undefined {
  const before = monthsBefore(index)
    .slice(0, Math.max(1, Math.round(windowSize / 30)))
    .filter(place => !missing[place]);
  if (before.length === 0) return undefined;
  const isMonthEnd = days[index] === lastDayOf(days[index]!.slice(0, 7));
  const charged = before.map(place => {
    const day = days[place]!;
    const later = isMonthEnd ? Number(lastDayOf(day.slice(0, 7)).slice(8)) - Number(day.slice(8)) : 0;
    // Not their sum: some are charged day by day.
    return Math.max(...amounts.slice(place, place + later + 1));
  });
  const room = (trendSensitivity / 100) * 0.1;
  const [most, least] = [Math.max(...charged), Math.min(...charged)];
  // After a refund it isn't unusual that nothing is charged.
  const upper = Math.max(0, most + Math.abs(most) * room);
  return { expected: charged[0]!, upper, lower: least - Math.abs(least) * room };
}

function median(values: readonly number[]): number {
  if (values.length === 0) return 0;
  // Each value into its place: for so few the quickest way.
  const sorted = [...values];
  for (let count = 1; count < sorted.length; count++) {
    const value = sorted[count]!;
    let place = count;
    for (; place > 0 && sorted[place - 1]! > value; place--) sorted[place] = sorted[place - 1]!;
    sorted[place] = value;
  }
  const middle = sorted.length >> 1;
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2;
}

const cents = (value: number) => Math.round(value * 100) / 100;

/** Where the series of a period must begin. */
export const historyStart = (start: string) => addDays(start, -lookback);
