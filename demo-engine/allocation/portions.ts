import type { Granularity } from '#common/billRecords.ts';
import { addTo, addUp, expectedIn, type Table } from '../bills/breakdown.ts';
import type { Buckets } from '../bills/periods.ts';
import { sumCharges } from '../bills/charges.ts';
import { forecastOf } from '../bills/forecast.ts';
import type { Item } from '../bills/items.ts';
import { Sums } from '../bills/money.ts';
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
  /** What the next period is compared with. */
  compared: Portions<L>;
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
  books: Books,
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
  return portions;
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
  const [table, compared]: [Table, Table] = [new Map(), new Map()];
  const read = async (accounts: number[], chosen: readonly Slotted[], charges?: Entry['locked']) => {
    // Each cell stands twice: charged by use, and subscriptions.
    const slots = chosen.map(({ item, cell }) => cell * 2 + (item.subscription ? 1 : 0));
    const items = chosen.map(({ item }) => item);
    for (const sum of await sumCharges(source.database, { accounts, ...span, locked: charges }, items, slots)) {
      addTo(table, sum);
      if (sum.compared) addTo(compared, { ...sum, ...sum.compared });
    }
  };
  const forecasts = query.forecast ? byLastPosting(live) : [];
  const [expected] = await Promise.all([
    Promise.all(
      forecasts.map(async ([until, chosen]) => {
        if (query.end <= until) return undefined;
        const forecast = await forecastOf(
          source.database,
          accountsOf(chosen),
          until,
          chosen.map(({ item }) => item),
          chosen.map(({ cell }) => cell),
        );
        return (bucket: string) => expectedIn(bucket, query.forecast!, until, new Map(), forecast);
      }),
    ),
    read(accountsOf(live), live),
    ...locked.map(chosen => read(accountsOf(chosen), chosen, chosen[0]!.entry.locked)),
  ]);
  return new Map(
    buckets.map(bucket => {
      const sums = table.get(bucket) ?? new Map<number, Sums>();
      const curr = divide(cells, sums);
      const further = expected.flatMap(expect => expect?.(bucket) ?? []);
      const est = further.length > 0 ? divide(cells, addUp([sums, ...further])) : undefined;
      return [
        bucket,
        { book, curr, compared: query.by === 'daily' ? curr : divide(cells, compared.get(bucket) ?? new Map()), est },
      ];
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

/** Forecasts begin after the last posted day, which isn't the same for all providers. */
const byLastPosting = (live: readonly Slotted[]) => [...Map.groupBy(live, ({ entry }) => entry.posted.until)];

export const entryKey = ({ accountId, rbacAccessId, mountPoint }: Entry) =>
  `${accountId}::${rbacAccessId}::${mountPoint?.id ?? ''}`;

/** Gives every cost centre its share of each cell. */
function divide<L extends Label>(cells: readonly Cell<L>[], sums: ReadonlyMap<number, Sums>): Portions<L> {
  const portions = new Map<string, Portion<L> & { borne: number; whole: string }>();
  const wholes = new Map<string, number>();
  for (const [index, sum] of sums) {
    const { entry, label, shares } = cells[index]!;
    const account = entryKey(entry);
    const whole = `${account}\n${label.whole ?? label.key}`;
    const weight = Math.abs(sum.payment.onDemand + sum.payment.subscription);
    wholes.set(whole, (wholes.get(whole) ?? 0) + weight);
    for (const { unitId, coverage } of shares) {
      const key = `${account}\n${unitId}\n${label.key}`;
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
