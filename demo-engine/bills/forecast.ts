import type { DimensionFilter, TimePeriod } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { addDays, addMonths, lastDayOf, listDays, monthEarlier } from '../days.ts';
import type { DiscountRecord, OverrideRecord } from '../records.ts';
import { sql } from '../sql.ts';
import { sumCharges, type ChargeSum } from './charges.ts';
import { creditedCourse } from './creditedCourse.ts';
import { enteredMonths } from './enteredMonths.ts';
import { chosenItems, type Item } from './items.ts';
import { Sums } from './money.ts';
import { overriddenItems } from './overriddenItems.ts';

/** The expected charges of a day, by slot; slots without any are missing. */
export type Forecast = (day: string) => Map<number, Sums>;

const recentWeeks = 2;

/**
 * What is to be expected after the last posted day: by use, what the same weekday cost in the last two weeks on average, but for
 * the peak of a single day; by the month, what was charged on the same date a month ago. Only what still runs, and isn't to be
 * skipped, is expected to go on. What somebody has entered for the running month is all that will be paid in it, and says nothing
 * of later ones. A day has the discounts that are agreed for it, whatever those before it had, and none of the credits that are
 * used up by then.
 */
export async function forecastOf(
  queries: Queries,
  accounts: readonly number[],
  postedUntil: string,
  today: string,
  allItems: readonly Item[],
  allSlots: readonly number[],
): Promise<Forecast> {
  const courses = await queries.rows<
    Course & { account: number; type: string; synced: boolean; skipped: DimensionFilter[] }
  >(sql`
    select number as account, data ->> 'type' as type,
      coalesce((data -> 'cronSpec' ->> 'enabled')::boolean, true) and not (data ->> 'locked')::boolean as synced,
      (select min(day) from charges where charges.account = number) as since,
      coalesce(data -> 'missingDays', '[]') as missing, coalesce(data -> 'skipped', '[]') as skipped, array(
      select data from records as discount
      where kind = 'discount' and data ->> 'accountId' = account.id and (data ->> 'enabled')::boolean) as discounts
    from records as account where kind = 'account' and number = any(${accounts})`);
  const skipped = await skippedItems(queries, courses);
  const items = allItems.filter(({ id }) => !skipped.has(id));
  const slots = allSlots.filter((_, index) => !skipped.has(allItems[index]!.id));
  const start = recentStart(postedUntil);
  const recentDays = listDays(start, postedUntil);
  const entered = await enteredMonths(
    queries,
    courses.map(({ account: number, type }) => ({ number, type })),
    { start, end: postedUntil },
  );
  const peaks = await peaksOf(queries, accounts, { start, end: postedUntil });
  for (const course of courses) {
    const peak = peaks.get(course.account);
    if (peak) course.missing = [...course.missing, peak];
    const months = entered.get(course.account);
    if (months) course.missing = [...course.missing, ...recentDays.filter(day => !months.has(day.slice(0, 7)))];
  }
  // Two whole months without a bill end what is no longer synced, and what people bring, though they may still do so.
  const lastAwaited = addMonths(postedUntil.slice(0, 7), 2);
  const isSilent = lastAwaited < today.slice(0, 7);
  const live = courses.filter(({ account, synced }) => !isSilent || synced || entered.has(account));
  const isBrought = (account: number) => isSilent && entered.has(account);
  const own = live.filter(
    ({ account, since, missing, discounts }) =>
      isBrought(account) ||
      discounts.length > 0 ||
      (since ?? '') > start ||
      missing.some(day => day >= start && day <= postedUntil),
  );
  const others = live.filter(course => !own.includes(course)).map(({ account }) => account);
  const forecasts = await Promise.all([
    courseFrom(queries, others, postedUntil, items, slots),
    ...own.map(async ({ account, ...course }) => {
      const forecast = await courseFrom(queries, [account], postedUntil, items, slots, course);
      return isBrought(account)
        ? (day: string) => (day.slice(0, 7) > lastAwaited ? new Map() : forecast(day))
        : forecast;
    }),
  ]);
  return together(forecasts);
}

function together(forecasts: readonly Forecast[]): Forecast {
  return day => {
    const expected = new Map<number, Sums>();
    for (const [slot, sums] of forecasts.flatMap(forecast => [...forecast(day)])) {
      const known = expected.get(slot);
      if (known) known.addAll(sums);
      else expected.set(slot, sums);
    }
    return expected;
  };
}

/**
 * By account the one day of the last two weeks that cost more than twice as much by use as any other, as on that of an event, also
 * of the two weeks before: a job may run every other week. Where the same weekday of the other week has no costs, nobody can tell:
 * it may come each week.
 */
async function peaksOf(
  queries: Queries,
  accounts: readonly number[],
  { start, end }: TimePeriod,
): Promise<ReadonlyMap<number, string>> {
  const peaks = await queries.rows<{ account: number; day: string }>(sql`
    with days as (
      select charges.account, day, sum(invoice) as cost, day >= ${start} as recent,
        row_number() over (partition by charges.account order by sum(invoice) desc) as place,
        count(*) filter (where day >= ${start}) over (partition by charges.account, extract(isodow from day)) as weeks
      from charges join items on items.id = item
      where charges.account = any(${accounts}) and day between ${addDays(start, -7 * recentWeeks)} and ${end} and cadence = 'day'
      group by charges.account, day
    )
    select account, min(day) filter (where place = 1) as day from days group by account
    having count(*) filter (where recent) > 7 and bool_or(recent) filter (where place = 1)
      and max(weeks) filter (where place = 1) = ${recentWeeks}
      and max(cost) > 2 * max(cost) filter (where place = 2)`);
  return new Map(peaks.map(({ account, day }) => [account, day]));
}

/** What no sync brings any more. */
async function skippedItems(
  queries: Queries,
  accounts: readonly { account: number; skipped: DimensionFilter[] }[],
): Promise<Set<number>> {
  const lists = accounts
    .filter(({ skipped }) => skipped.length > 0)
    .map(({ account, skipped: dimensions }) => chosenItems(queries, account, { includes: { dimensions } }));
  return new Set((await Promise.all(lists)).flat().map(({ id }) => id));
}

/** What sets an account apart: its discounts, the day of its first charges, if it has any, and days that nobody knows. */
type Course = { since: string | null; missing: readonly string[]; discounts: readonly DiscountRecord[] };

/** Nobody can expect another refund. */
const isSingular = ({ cadence, orderType }: Item) => cadence === 'once' || orderType === 'Refund';

/** What is charged by the month may have had its last charge before the month is over. */
function goesOn({ cadence, billDay, lastDay }: Item, postedUntil: string): boolean {
  const isCharged = cadence === 'month' && billDay <= Number(postedUntil.slice(8));
  return lastDay > (isCharged ? lastDayOf(postedUntil.slice(0, 7)) : postedUntil);
}

const recentStart = (postedUntil: string) => addDays(postedUntil, 1 - 7 * recentWeeks);

/** What all discounts of a day leave of a payment. */
const factorOn = (day: string, discounts: readonly DiscountRecord[]) =>
  discounts.reduce(
    (factor, { duration, detail }) =>
      duration.start <= day && day <= duration.end ? factor * detail.discount : factor,
    1,
  );

async function courseFrom(
  queries: Queries,
  accounts: readonly number[],
  postedUntil: string,
  items: readonly Item[],
  slots: readonly number[],
  { since, missing, discounts }: Course = { since: null, missing: [], discounts: [] },
): Promise<Forecast> {
  if (accounts.length === 0) return () => new Map();
  const wanted = new Set(accounts);
  const running = items.flatMap((item, index) =>
    wanted.has(item.account) && !isSingular(item) && goesOn(item, postedUntil) ? [{ item, slot: slots[index]! }] : [],
  );
  const discountOn = (day: string) => factorOn(day, discounts);
  const monthAgo = monthEarlier(postedUntil);
  const month = postedUntil.slice(0, 7);
  const entered = new Set(await enteredItems(queries, accounts, month));
  // Each slot stands eight times: paid as entered or not, by use or subscription, daily or monthly.
  const chargedIn = (span: TimePeriod, of: ReadonlySet<number>) => {
    const chosen = running.filter(({ item }) => of.has(item.account));
    return sumCharges(
      queries,
      { accounts: [...of], ...span, by: 'daily', withoutOverrides: true },
      chosen.map(({ item }) => item),
      chosen.map(
        ({ item, slot }) =>
          slot * 8 + (entered.has(item.id) ? 4 : 0) + (item.subscription ? 2 : 0) + (item.cadence === 'month' ? 1 : 0),
      ),
    );
  };
  const recentCharges = await chargedIn({ start: monthAgo, end: postedUntil }, wanted);
  const accountOf = new Map(running.map(({ item, slot }) => [slot, item.account]));
  // Whole months tell whether credits come each month, and how much.
  const credited = recentCharges.flatMap(({ slot, coupon }) => (coupon > 0 ? accountOf.get(slot >> 3)! : []));
  const earlier = { start: `${addMonths(month, -2)}-01`, end: addDays(monthAgo, -1) };
  const charged = [...(await chargedIn(earlier, new Set(credited))), ...recentCharges];
  const undiscounted = charged
    // What is charged by the month counts on each date once.
    .filter(({ slot, bucket }) => !(slot & 1) || bucket > monthAgo)
    .map(sum => ({ ...sum, coupon: couponAt(1 / discountOn(sum.bucket), sum.invoice, sum.coupon) }));
  const recent = listDays([recentStart(postedUntil), since ?? ''].sort().at(-1)!, postedUntil).filter(
    day => !missing.includes(day),
  );
  const courseWith = (sums: readonly ChargeSum[]): Forecast => {
    const later = discountedCourse(sums, recent, discountOn);
    if (entered.size === 0) return later;
    const paid = sums.map(sum => (sum.slot & 4 ? { ...sum, coupon: sum.invoice } : sum));
    const thisMonth = discountedCourse(paid, recent, discountOn);
    return day => (day.startsWith(month) ? thisMonth(day) : later(day));
  };
  const byAccount = Map.groupBy(undiscounted, ({ slot }) => accountOf.get(slot >> 3));
  return together([...byAccount.values()].map(sums => creditedCourse(sums, month, recent, courseWith)));
}

/**
 * The items of which somebody has entered what they cost in a month, also those that are charged later in it. An amount counts
 * once the month has charges.
 */
async function enteredItems(queries: Queries, accounts: readonly number[], month: string): Promise<number[]> {
  const overrides = await queries.rows<{ account: number; data: OverrideRecord }>(sql`
    select account.number as account, override.data from records as override
    join records as account on account.kind = 'account' and account.id = override.data ->> 'accountId'
    where override.kind = 'override' and override.data ->> 'month' = ${month} and account.number = any(${accounts})
      and exists (
        select from charges
        where charges.account = account.number and day between ${`${month}-01`} and ${lastDayOf(month)})`);
  const items = await Promise.all(overrides.map(({ account, data }) => overriddenItems(queries, account, data)));
  return items.flat();
}

/** What must be taken off an invoice for the payment to be the given part of what it was. */
const couponAt = (factor: number, invoice: number, coupon: number) =>
  factor === 1 ? coupon : invoice - (invoice - coupon) * factor;

function discountedCourse(
  sums: readonly ChargeSum[],
  recent: readonly string[],
  discountOn: (day: string) => number,
): Forecast {
  const course = courseOf(sums, recent);
  return day => {
    const expected = course(day);
    const factor = discountOn(day);
    for (const { invoice, coupon } of expected.values()) {
      for (const part of ['onDemand', 'subscription'] as const) {
        coupon[part] = couponAt(factor, invoice[part], coupon[part]);
      }
    }
    return expected;
  };
}

function courseOf(sums: readonly ChargeSum[], recent: readonly string[]): Forecast {
  const weekdays = Array.from({ length: 7 }, (_, weekday) => ({
    average: new Map<number, Sums>(),
    days: recent.filter(day => weekdayOf(day) === weekday).length,
  }));
  const monthly: ChargeSum[] = [];
  for (const sum of sums) {
    if (sum.slot & 1) monthly.push(sum);
    else if (recent.includes(sum.bucket)) {
      const { average, days } = weekdays[weekdayOf(sum.bucket)]!;
      addTo(average, sum, 1 / days);
      // In an account's first week, days that it hasn't had yet are expected to be like the others.
      for (const other of weekdays) if (other.days === 0) addTo(other.average, sum, 1 / recent.length);
    }
  }
  return day => {
    const expected = new Map<number, Sums>();
    for (const [slot, average] of weekdays[weekdayOf(day)]!.average) {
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
  const slot = Math.floor(sum.slot / 8);
  const known = slots.get(slot) ?? new Sums();
  known.add({ ...sum, resources: 0, charges: 0 }, (sum.slot & 2) > 0, times);
  slots.set(slot, known);
}
