import type { BillIncludes, Granularity, TimePeriod } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { addDays, listDays } from '../days.ts';
import { billsMonthsOnly } from '../providers.ts';
import type { Stored } from '../records.ts';
import { sql } from '../sql.ts';
import { bucketsOf, type Buckets } from './periods.ts';
import { type ChargeSum, sumCharges } from './charges.ts';
import { forecastOf, type Forecast } from './forecast.ts';
import { countedInGroups, filterOf, itemsOf, namesIn, type Item } from './items.ts';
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
    select since, made, least(until, ${today}::date - coalesce((data ->> 'lag')::int, 0)) as until
    from postings join records on number = account where account = ${account}`);
}

export type BreakdownQuery = {
  granularity: Granularity;
  timePeriod: TimePeriod;
  toCurrency: string;
  groupBy?: string;
  includes?: Partial<BillIncludes>;
  /** What of the account the caller may see. */
  narrowing?: Partial<BillIncludes>;
  withoutOverrides?: boolean;
};

/** Sums by slot: now, in the period before as far as that is compared, and what this period is expected to come to. */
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
  const [posted, rates, chosen] = await Promise.all([
    postedOf(queries, account.number, today),
    loadRates(queries, today),
    chosenItems(queries, account.number, query),
  ]);
  if (!posted) return undefined;
  const items = countedInGroups(chosen.filter(choice), query.groupBy ?? 'total');

  const slots = slotsOf(items);
  const monthsOnly = billsMonthsOnly(account.data.type) && granularity === 'daily';
  const missing = new Set(account.data.missingDays);
  const end = buckets.lastDay(buckets.list.at(-1) ?? buckets.before);
  const [{ table, compared }, forecast] = await Promise.all([
    monthsOnly
      ? { table: new Map(), compared: new Map() }
      : readTable(queries, account.number, buckets, posted, items, slots, query.withoutOverrides),
    // Only what isn't over yet needs a forecast.
    !monthsOnly && end > posted.until ? forecastOf(queries, [account.number], posted.until, items, slots) : undefined,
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
      const est = forecast && expectedIn(bucket, buckets, posted.until, curr, forecast);
      // Whoever is billed by the month has nothing to compare until the bill is there.
      const isAwaited = billsMonthsOnly(account.data.type) && curr.size === 0;
      return { curr, prev: (!isAwaited && compared.get(buckets.previous(bucket))) || nothing, est };
    },
    factors: bucket => ({
      curr: rates.factor(own, currency, bucket.slice(0, 7)),
      prev: rates.factor(own, currency, buckets.previous(bucket).slice(0, 7)),
    }),
    noData: bucket =>
      monthsOnly ||
      missing.has(bucket) ||
      buckets.firstDay(bucket) > posted.until ||
      buckets.lastDay(bucket) < posted.since,
  };
}

/** The account's items that pass the caller's filters and are within what the caller may see. */
export async function chosenItems(
  queries: Queries,
  account: number,
  { groupBy = 'total', includes, narrowing }: Pick<BreakdownQuery, 'groupBy' | 'includes' | 'narrowing'>,
): Promise<Item[]> {
  const [wanted, allowed] = [filterOf(includes, groupBy), filterOf(narrowing)];
  const items = await itemsOf(queries, [account], [...namesIn(groupBy, includes), ...namesIn('total', narrowing)]);
  return items.filter(item => wanted(item) && allowed(item));
}

async function readTable(
  queries: Queries,
  account: number,
  buckets: Buckets,
  posted: Posted,
  items: readonly Item[],
  slots: readonly number[],
  withoutOverrides?: boolean,
): Promise<{ table: Table; compared: Table }> {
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
  const [table, compared]: [Table, Table] = [new Map(), new Map()];
  for (const sum of await sumCharges(queries, span, items, doubled)) {
    addTo(table, sum);
    if (sum.compared) addTo(compared, { ...sum, ...sum.compared });
  }
  return { table, compared: span.by === 'daily' ? table : compared };
}

/** Sums by bucket and slot. */
export type Table = Map<string, Map<number, Sums>>;

/** Adds what was charged in a slot that stands twice: charged by use, and subscriptions. */
export function addTo(table: Table, sum: ChargeSum): void {
  let row = table.get(sum.bucket);
  if (!row) table.set(sum.bucket, (row = new Map()));
  const slot = sum.slot >> 1;
  let sums = row.get(slot);
  if (!sums) row.set(slot, (sums = new Sums()));
  sums.add(sum, sum.slot % 2 === 1);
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
