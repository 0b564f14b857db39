import type { BillIncludes, Granularity, TimePeriod } from '#common/billRecords.ts';
import type { Narrowing } from '../access.ts';
import type { Queries } from '../database.ts';
import { addDays, lastDayOf, listDays } from '../days.ts';
import { billsMonthsOnly } from '../providers.ts';
import type { Stored } from '../records.ts';
import { isUploaded, postedSince, postedUntil } from '../sample/charges.ts';
import { sql } from '../sql.ts';
import { bucketsOf, type Buckets } from './buckets.ts';
import { sumCharges } from './charges.ts';
import { type EnteredMonths, enteredMonths, isUnentered } from './enteredMonths.ts';
import { forecastOf, type Forecast } from './forecast.ts';
import { chosenItems, countedInGroups, type Item } from './items.ts';
import { Sums, type Factors } from './money.ts';
import { loadRates, type Rates } from './rates.ts';

/** Between these days a provider has posted charges. */
export type Posted = { since: string; until: string };

/** `made`: the day on which the account was. */
export async function postedOf(
  queries: Queries,
  account: number,
  today: string,
): Promise<(Posted & { made: string }) | undefined> {
  return queries.row(sql`
    select ${postedSince} as since, made, ${postedUntil(today)} as until
    from postings join records on number = account where account = ${account}`);
}

export type BreakdownQuery = {
  granularity: Granularity;
  timePeriod: TimePeriod;
  toCurrency: string;
  groupBy?: string;
  includes?: Partial<BillIncludes>;
  /** What of the account the caller may see. */
  narrowing?: Narrowing;
  withoutOverrides?: boolean;
};

/** Sums by slot: now, in the period before, and what this period is expected to come to. */
export type Slices = {
  curr: ReadonlyMap<number, Sums>;
  prev: ReadonlyMap<number, Sums>;
  est: ReadonlyMap<number, Sums> | undefined;
};

export type Breakdown = {
  account: Stored<'account'>;
  buckets: Buckets;
  currency: string;
  rates: Rates;
  posted: Posted;
  slices: (bucket: string) => Slices;
  factors: (bucket: string) => Factors;
  noData: (bucket: string) => boolean;
  isUnentered: (bucket: string) => boolean;
};

/**
 * Sums an account's charges over the days or months of a period, in slots of the caller's making; `choice` narrows what
 * the filters let through. None at all before the account's first sync.
 */
export async function readBreakdown(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  query: BreakdownQuery,
  slotsOf: (items: readonly Item[]) => number[],
  choice: (item: Item) => boolean = () => true,
): Promise<Breakdown | undefined> {
  const { granularity } = query;
  const buckets = bucketsOf(granularity, query.timePeriod);
  const [posted, rates, chosen, entered] = await Promise.all([
    postedOf(queries, account.number, today),
    loadRates(queries, today),
    chosenItems(queries, account.number, query),
    enteredMonths(queries, [{ number: account.number, type: account.data.type }], {
      start: buckets.list[0] ?? buckets.before,
      end: buckets.list.at(-1) ?? buckets.before,
    }),
  ]);
  if (!posted) return undefined;
  const items = countedInGroups(chosen.filter(choice), query.groupBy ?? 'total');

  const slots = slotsOf(items);
  const monthsOnly = billsMonthsOnly(account.data.type) && granularity === 'daily';
  const untilOf = (bucket: string) => knownUntil(bucket.slice(0, 7), account, posted);
  // Only what isn't known to its end needs a forecast.
  const open = monthsOnly ? [] : buckets.list.filter(bucket => buckets.lastDay(bucket) > untilOf(bucket));
  const [table, forecasts] = await Promise.all([
    monthsOnly ? new Map() : readTable(queries, account.number, buckets, posted, items, slots, query.withoutOverrides),
    Promise.all(
      Array.from(
        new Set(open.map(untilOf)),
        async until => [until, await forecastOf(queries, [account.number], until, today, items, slots)] as const,
      ),
    ).then(list => new Map(list)),
  ]);
  const nothing: ReadonlyMap<number, Sums> = new Map();
  const currency = query.toCurrency || account.data.currency;
  const own = account.data.currency;
  return {
    account,
    buckets,
    currency,
    rates,
    posted,
    slices(bucket) {
      const curr = table.get(bucket) ?? nothing;
      const until = untilOf(bucket);
      const forecast = forecasts.get(until);
      const est = forecast && expectedIn(bucket, buckets, until, curr, forecast);
      return { curr, prev: table.get(buckets.previous(bucket)) ?? nothing, est };
    },
    factors: bucket => ({
      curr: rates.factor(own, currency, bucket.slice(0, 7)),
      prev: rates.factor(own, currency, buckets.previous(bucket).slice(0, 7)),
    }),
    noData: bucket => monthsOnly || isUnknown(bucket, buckets, account, { posted, entered }),
    isUnentered: bucket => isUnentered(bucket, account, { posted, entered }),
  };
}

/**
 * To which day an account's costs of a month are known: a report that was made within it tells nothing of the days after that,
 * also when later months have been uploaded. Nor does a month that was locked before its last bills had come, until it is
 * unlocked and synced again.
 */
export function knownUntil(month: string, { data }: Pick<Stored<'account'>, 'data'>, { until }: Posted): string {
  const last = lastDayOf(month);
  if (until <= last) return until;
  let known = last;
  while (data.missingDays?.includes(known)) known = addDays(known, -1);
  // Of a single day the provider may have sent nothing.
  const isCut = known < addDays(last, -1) || isUploaded(data.type) || data.billLockMonthly?.includes(month);
  // Where all of it is missing, there is no bill that could be cut.
  return isCut && known < last && known.startsWith(month) ? known : until;
}

/** Whether a month can't be compared, since at most the first days of the one before are known. */
export const isPreviousCut = (
  bucket: string,
  { granularity, previous }: Pick<Buckets, 'granularity' | 'previous'>,
  account: Pick<Stored<'account'>, 'data'>,
  posted: Posted,
): boolean => granularity === 'monthly' && knownUntil(previous(bucket), account, posted) < lastDayOf(previous(bucket));

/** The first day with bills, where it lies within a month: that has only its last days. */
export const billedSince = (
  bucket: string,
  { granularity, firstDay, lastDay }: Pick<Buckets, 'granularity' | 'firstDay' | 'lastDay'>,
  { data }: Pick<Stored<'account'>, 'data'>,
  { since }: Posted,
): string | undefined =>
  granularity === 'monthly' && !billsMonthsOnly(data.type) && since > firstDay(bucket) && since <= lastDay(bucket)
    ? since
    : undefined;

/** Whether a month can't be compared, since the account's bills begin only within the one before. */
export const isPreviousBegun = (
  bucket: string,
  buckets: Pick<Buckets, 'granularity' | 'previous' | 'firstDay' | 'lastDay'>,
  account: Pick<Stored<'account'>, 'data'>,
  posted: Posted,
): boolean => !!billedSince(buckets.previous(bucket), buckets, account, posted);

/** Whether some of a day or month isn't known, and never will be while its month is locked. */
export const isCutByLock = (
  bucket: string,
  { lastDay }: Pick<Buckets, 'lastDay'>,
  account: Pick<Stored<'account'>, 'data'>,
  posted: Posted,
  isLocked = !!account.data.billLockMonthly?.includes(bucket.slice(0, 7)),
): boolean => isLocked && knownUntil(bucket.slice(0, 7), account, posted) < lastDay(bucket);

/** Whether nothing is known of a day or month, which isn't the same as one that cost nothing. */
export function isUnknown(
  bucket: string,
  buckets: Pick<Buckets, 'firstDay' | 'lastDay'>,
  { number, data }: Pick<Stored<'account'>, 'number' | 'data'>,
  { posted, entered }: { posted: Posted; entered: EnteredMonths },
): boolean {
  const [first, last] = [buckets.firstDay(bucket), buckets.lastDay(bucket)];
  if (first > posted.until || last < posted.since) return true;
  if (entered.get(number)?.has(bucket.slice(0, 7)) === false) return true;
  if (!data.missingDays?.length) return false;
  const days = listDays(first > posted.since ? first : posted.since, last < posted.until ? last : posted.until);
  return days.every(day => data.missingDays!.includes(day));
}

async function readTable(
  queries: Queries,
  account: number,
  buckets: Buckets,
  posted: Posted,
  items: readonly Item[],
  slots: readonly number[],
  withoutOverrides?: boolean,
): Promise<Map<string, Map<number, Sums>>> {
  const end = buckets.lastDay(buckets.list.at(-1) ?? buckets.before);
  const span = {
    accounts: [account],
    by: buckets.granularity,
    start: buckets.firstDay(buckets.before),
    end: end < posted.until ? end : posted.until,
    withoutOverrides,
  };
  // Each slot stands twice: charged by use, and subscriptions.
  const doubled = slots.map((slot, index) => slot * 2 + (items[index]!.subscription ? 1 : 0));
  const table = new Map<string, Map<number, Sums>>();
  for (const sum of await sumCharges(queries, span, items, doubled)) {
    let row = table.get(sum.bucket);
    if (!row) table.set(sum.bucket, (row = new Map()));
    const slot = sum.slot >> 1;
    let sums = row.get(slot);
    if (!sums) row.set(slot, (sums = new Sums()));
    sums.add(sum, sum.slot % 2 === 1);
  }
  return table;
}

/** What a bucket will come to: what is posted, and what the days after it are expected to bring. */
export function expectedIn(
  bucket: string,
  buckets: Pick<Buckets, 'firstDay' | 'lastDay'>,
  postedUntil: string,
  curr: ReadonlyMap<number, Sums>,
  forecast: Forecast,
): Map<number, Sums> | undefined {
  const lastDay = buckets.lastDay(bucket);
  if (lastDay <= postedUntil) return undefined;
  const firstDay = buckets.firstDay(bucket);
  const open = addDays(postedUntil, 1);
  const days = listDays(firstDay > open ? firstDay : open, lastDay);
  return addUp([curr, ...days.map(forecast)]);
}

/** Adds slot by slot. */
export function addUp(all: Iterable<ReadonlyMap<number, Sums>>, slotOf = (slot: number) => slot): Map<number, Sums> {
  const total = new Map<number, Sums>();
  for (const slots of all) {
    for (const [slot, sums] of slots) {
      const wanted = slotOf(slot);
      const known = total.get(wanted) ?? new Sums();
      known.addAll(sums);
      total.set(wanted, known);
    }
  }
  return total;
}

/** The sums of one slot, unless there is nothing now, before or to be expected. */
export function sliceAt({ curr, prev, est }: Slices, slot: number) {
  const sums = { curr: curr.get(slot), prev: prev.get(slot), est: est ? (est.get(slot) ?? new Sums()) : undefined };
  return [sums.curr, sums.prev, sums.est].every(sum => !sum || sum.isEmpty) ? undefined : sums;
}
