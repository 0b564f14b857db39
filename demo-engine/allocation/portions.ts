import type { Granularity } from '#common/billRecords.ts';
import { addUp, expectedIn, knownUntil } from '../bills/breakdown.ts';
import type { Buckets } from '../bills/buckets.ts';
import { sumCharges } from '../bills/charges.ts';
import { forecastOf } from '../bills/forecast.ts';
import type { Item } from '../bills/items.ts';
import { Sums } from '../bills/money.ts';
import { lastDayOf } from '../days.ts';
import { billsMonthsOnly } from '../providers.ts';
import type { Book, Books, Entry, Source } from './book.ts';
import type { Share } from './rules.ts';

/** What cost centres bear is told apart by this: a group, a combination of dimensions, a charge item, a resource. */
export type Label = {
  key: string;
  /** Shares are measured against all costs with this key, in place of the label's own. */
  whole?: string;
};

/** What one cost centre bears of one account's costs under one label. */
export type Portion<L extends Label> = {
  entry: Entry;
  label: L;
  unitId: string;
  /** Of the costs before they were divided, 0 to 1. */
  coverage: number;
  sums: Sums;
};

/** Portions by account, cost centre and label, so that those of two periods can be set side by side. */
export type Portions<L extends Label> = ReadonlyMap<string, Portion<L>>;

export type PeriodPortions<L extends Label> = {
  book: Book;
  curr: Portions<L>;
  /** What had costs, whoever bears them, see `wholeOf`. */
  charged: ReadonlySet<string>;
  /** What the period is expected to come to, where it isn't over. */
  est: Portions<L> | undefined;
};

export type PortionQuery<L extends Label> = {
  by: Granularity;
  /** First and last day. */
  start: string;
  end: string;
  /** The days or months in between, each by the rules of its month. */
  buckets: readonly string[];
  /** Names an account's costs, or passes the account or some of its costs over. */
  labelsOf: (entry: Entry) => ((item: Item) => L | undefined) | undefined;
  forecast?: Pick<Buckets, 'firstDay' | 'lastDay'>;
};

/** Costs of one account with the same label and shares. */
type Cell<L extends Label> = { entry: Entry; label: L; shares: readonly Share[] };

export async function readPortions<L extends Label>(
  source: Source,
  books: Pick<Books, 'of'>,
  query: PortionQuery<L>,
): Promise<Map<string, PeriodPortions<L>>> {
  const opened = await Promise.all(
    query.buckets.map(async bucket => ({ bucket, book: await books.of(bucket.slice(0, 7)) })),
  );
  const portions = new Map<string, PeriodPortions<L>>();
  await Promise.all(
    [...Map.groupBy(opened, ({ book }) => book)].map(async ([book, list]) => {
      const buckets = list.map(({ bucket }) => bucket);
      for (const [bucket, found] of await portionsOfBook(source, book, buckets, query)) portions.set(bucket, found);
    }),
  );
  // Whichever was read first.
  return new Map(query.buckets.map(bucket => [bucket, portions.get(bucket)!]));
}

/** A period's portions, and what they are compared with. */
export type ComparedPortions<L extends Label> = { period: PeriodPortions<L>; before: PeriodPortions<L> };

/** The portions of each day or month beside those of the one before. */
export async function readCompared<L extends Label>(
  source: Source,
  books: Pick<Books, 'of'>,
  buckets: Buckets,
  labelsOf: PortionQuery<L>['labelsOf'],
): Promise<Map<string, ComparedPortions<L>>> {
  const by = buckets.granularity;
  const portions = await readPortions(source, books, {
    by,
    start: buckets.firstDay(buckets.before),
    end: buckets.lastDay(buckets.list.at(-1) ?? buckets.before),
    buckets: [buckets.before, ...buckets.list],
    labelsOf,
    forecast: buckets,
  });
  const compared = buckets.list.map(async bucket => {
    const earlier = buckets.previous(bucket);
    const [period, before] = [portions.get(bucket)!, portions.get(earlier)!];
    const changed = changedEntries(before.book, period.book);
    if (changed.size === 0) return [bucket, { period, before }] as const;
    const labelled = await readPortions(source, books, {
      by,
      start: buckets.firstDay(earlier),
      end: buckets.lastDay(earlier),
      buckets: [earlier],
      labelsOf: labelsAsIn(period.book, entry => (changed.has(entryKey(entry)) ? labelsOf(entry) : undefined)),
    });
    const others = [...before.curr].filter(([, { entry }]) => !changed.has(entryKey(entry)));
    const curr = new Map([...others, ...labelled.get(earlier)!.curr]);
    return [bucket, { period, before: { ...before, curr } }] as const;
  });
  return new Map(await Promise.all(compared));
}

/**
 * Names the costs of an earlier period as those of a later one are: by what an account is divided, and the values of its
 * virtual tags, may have changed in between, and no name of before would be found again.
 */
export function labelsAsIn<L extends Label>(
  { entries }: Book,
  labelsOf: PortionQuery<L>['labelsOf'],
): PortionQuery<L>['labelsOf'] {
  const later = new Map(entries.map(entry => [entryKey(entry), entry]));
  return entry => {
    const now = later.get(entryKey(entry));
    if (!now || now === entry) return labelsOf(entry);
    const labelOf = labelsOf({ ...entry, mode: now.mode, key: now.key });
    const items = new Map(now.items.map(item => [item.id, item]));
    return labelOf && (item => labelOf(items.get(item.id) ?? item));
  };
}

/** The accounts whose costs went by other names before. */
function changedEntries(before: Book, now: Book): Set<string> {
  const earlier = new Map(before === now ? [] : before.entries.map(entry => [entryKey(entry), entry]));
  return new Set(
    now.entries.map(entryKey).filter((key, index) => {
      const old = earlier.get(key);
      return old && !isNamedAlike(old, now.entries[index]!);
    }),
  );
}

function isNamedAlike(old: Entry, { mode, key, items }: Entry): boolean {
  if (old.mode !== mode || old.key !== key) return false;
  if (mode !== 'vtag') return true;
  const values = new Map(old.items.map(({ id, virtualTags }) => [id, virtualTags[key]]));
  return items.every(({ id, virtualTags }) => !values.has(id) || values.get(id) === virtualTags[key]);
}

async function portionsOfBook<L extends Label>(
  source: Source,
  book: Book,
  buckets: readonly string[],
  query: PortionQuery<L>,
): Promise<Map<string, PeriodPortions<L>>> {
  const { cells, live, locked } = layOut(book, query);
  const end = query.end < source.today ? query.end : source.today;
  const first = `${buckets[0]!}-01`.slice(0, 10);
  const span = { by: query.by, start: first > query.start ? first : query.start, end };
  const sums = new Map<string, Map<number, Sums>>(buckets.map(bucket => [bucket, new Map<number, Sums>()]));
  const read = async (accounts: number[], chosen: readonly Slotted[], charges?: Entry['locked']) => {
    // Each cell stands twice: charged by use, and subscriptions.
    const slots = chosen.map(({ item, cell }) => cell * 2 + (item.subscription ? 1 : 0));
    const items = chosen.map(({ item }) => item);
    for (const sum of await sumCharges(source.database, { accounts, ...span, locked: charges }, items, slots)) {
      const row = sums.get(sum.bucket);
      if (!row) continue;
      const cell = sum.slot >> 1;
      let total = row.get(cell);
      if (!total) row.set(cell, (total = new Sums()));
      total.add(sum, sum.slot % 2 === 1);
    }
  };
  const lacking = locked.flatMap(cutWhenLocked);
  const forecasts = query.forecast ? [...byLastPosting(live), ...cutMonths(live, buckets), ...lacking] : [];
  const [expected] = await Promise.all([
    Promise.all(
      forecasts.map(async ([until, chosen, month = '']) => {
        if (query.end <= until) return undefined;
        const forecast = await forecastOf(
          source.database,
          accountsOf(chosen),
          until,
          source.today,
          chosen.map(({ item }) => item),
          chosen.map(({ cell }) => cell),
        );
        return (bucket: string) =>
          bucket.startsWith(month) ? expectedIn(bucket, query.forecast!, until, new Map(), forecast) : undefined;
      }),
    ),
    read(accountsOf(live), live),
    ...locked.map(chosen => read(accountsOf(chosen), chosen, chosen[0]!.entry.locked)),
  ]);
  return new Map(
    buckets.map(bucket => {
      const curr = sums.get(bucket)!;
      const further = expected.flatMap(expect => expect?.(bucket) ?? []);
      const est = further.length > 0 ? divide(cells, addUp([curr, ...further])) : undefined;
      const charged = new Set(Array.from(curr.keys(), cell => wholeOf(cells[cell]!)));
      return [bucket, { book, curr: divide(cells, curr), charged, est }];
    }),
  );
}

type Slotted = { entry: Entry; item: Item; cell: number };

function layOut<L extends Label>({ entries }: Book, { by, labelsOf }: PortionQuery<L>) {
  const cells: Cell<L>[] = [];
  const live: Slotted[] = [];
  const locked: Slotted[][] = [];
  for (const entry of entries) {
    const labelOf = by === 'daily' && billsMonthsOnly(entry.account.data.type) ? undefined : labelsOf(entry);
    if (!labelOf) continue;
    const known = new Map<string, number>();
    const chosen: Slotted[] = [];
    entry.items.forEach((item, index) => {
      const label = labelOf(item);
      if (!label) return;
      const shares = entry.shares[index]!;
      const identity = `${label.key}\n${shares.map(({ unitId, coverage }) => `${unitId} ${coverage}`).join(' ')}`;
      let cell = known.get(identity);
      if (cell === undefined) {
        cell = cells.push({ entry, label, shares }) - 1;
        known.set(identity, cell);
      }
      chosen.push({ entry, item, cell });
    });
    if (entry.locked && chosen.length > 0) locked.push(chosen);
    else for (const slotted of chosen) live.push(slotted);
  }
  return { cells, live, locked };
}

const accountsOf = (chosen: readonly Slotted[]) => [...new Set(chosen.map(({ item }) => item.account))];

/** After this day some costs are to be expected: in one month, or in all that come. */
type Open = [until: string, chosen: readonly Slotted[], month?: string];

/** Forecasts begin after the last posted day, which isn't the same for all providers. */
const byLastPosting = (live: readonly Slotted[]): Open[] => [...Map.groupBy(live, ({ entry }) => entry.posted.until)];

/** The months of which an account has only the first days, though it has later ones. */
const cutMonths = (live: readonly Slotted[], buckets: readonly string[]): Open[] => {
  const months = [...new Set(buckets.map(bucket => bucket.slice(0, 7)))];
  return [...Map.groupBy(live, ({ entry }) => entry)].flatMap(([{ account, posted }, chosen]) =>
    months.flatMap((month): Open[] => {
      const until = knownUntil(month, account, posted);
      return until === posted.until ? [] : [[until, chosen, month]];
    }),
  );
};

/** A locked month has no more than the bills of that time: what it lacks is told as of any other month. */
function cutWhenLocked(chosen: readonly Slotted[]): Open[] {
  const { account, posted, locked } = chosen[0]!.entry;
  const month = locked!.month;
  const until = knownUntil(month, account, posted);
  return until < lastDayOf(month) ? [[until, chosen, month]] : [];
}

export const entryKey = ({ accountId, rbacAccessId, mountPoint }: Entry) =>
  `${accountId}::${rbacAccessId}::${mountPoint?.id ?? ''}`;

/** Names the costs that the shares of a portion are measured against. */
export const wholeOf = <L extends Label>({ entry, label }: Pick<Portion<L>, 'entry' | 'label'>) =>
  `${entryKey(entry)}\n${label.whole ?? label.key}`;

/** Gives every cost centre its share of each cell. */
function divide<L extends Label>(cells: readonly Cell<L>[], sums: ReadonlyMap<number, Sums>): Portions<L> {
  const portions = new Map<string, Portion<L> & { borne: number; whole: string }>();
  const wholes = new Map<string, number>();
  for (const [index, sum] of sums) {
    const { entry, label, shares } = cells[index]!;
    const whole = wholeOf({ entry, label });
    const weight = Math.abs(sum.payment.onDemand + sum.payment.subscription);
    wholes.set(whole, (wholes.get(whole) ?? 0) + weight);
    for (const { unitId, coverage } of shares) {
      const key = `${entryKey(entry)}\n${unitId}\n${label.key}`;
      let portion = portions.get(key);
      if (!portion) {
        portion = { entry, label, unitId, coverage, sums: new Sums(), borne: 0, whole };
        portions.set(key, portion);
      }
      portion.sums.addAll(sum, coverage);
      portion.borne += weight * coverage;
    }
  }
  for (const portion of portions.values()) {
    const whole = wholes.get(portion.whole)!;
    // Without any costs the share itself is all there is to tell.
    if (whole > 0) portion.coverage = Math.round((portion.borne / whole) * 1e9) / 1e9;
  }
  return portions;
}
