/*
 * Builds, for each day or month asked for, the bill of a cost centre and of the nodes directly
 * below it, beside the figures of the period before. Portions are read once for the whole range,
 * then one Bill is made for each bucket. It turns portions into lines, groups these by account,
 * converts each account to the bill's currency and adds the accounts up. Which cost centres belong
 * below which is taken from each period's own book, so the tree may differ from month to month.
 */
import type { Granularity, GroupKey, TimePeriod, UBill, UBillAccount } from '#common/billRecords.ts';
import { addMoney } from '../bills/allBills.ts';
import { bucketsOf, type Buckets } from '../bills/periods.ts';
import { dimensionOf } from '../bills/items.ts';
import { moneyOf, sumOf, type Factors, type Sums } from '../bills/money.ts';
import { loadRates, type Rates } from '../bills/rates.ts';
import { Books, type Book, type Entry, type Source } from './book.ts';
import type { Scope } from './domains.ts';
import { entryKey, readPortions, type Label, type PeriodPortions, type Portion } from './portions.ts';
import { layoutOf } from './rows.ts';
import { everyNode, nodeIn, type UnitNode } from './tree.ts';

export type OrganisationQuery = { granularity: Granularity; timePeriod: TimePeriod; toCurrency: string };

/** What a cost centre bears under one label, now and in the period before. */
export type Line<L extends Label> = Omit<Portion<L>, 'sums'> & {
  unitName: string;
  /**
   * Each of the three sums is absent when no such portion was found; a line may carry prev or est
   * alone.
   */
  curr?: Sums;
  prev?: Sums;
  est?: Sums;
};

/**
 * The whole group key travels in the label, so a group can be written later without going back to
 * its items.
 */
type Group = Label & { groupKey: GroupKey };

/** The bills of an organisation or of one of its cost centres, one for each day or month of the period. */
export async function organisationBills(source: Source, scope: Scope, query: OrganisationQuery): Promise<UBill[]> {
  const buckets = bucketsOf(query.granularity, query.timePeriod);
  const books = new Books(source, scope.domain, scope.ruleset.id);
  // The read starts one bucket before the list, so that the first listed bucket also has something
  // to be compared with.
  const [rates, portions] = await Promise.all([
    loadRates(source.database, source.today),
    readPortions(source, books, {
      by: query.granularity,
      start: buckets.firstDay(buckets.before),
      end: buckets.lastDay(buckets.list.at(-1) ?? buckets.before),
      buckets: [buckets.before, ...buckets.list],
      labelsOf: groupsOf,
      forecast: buckets,
    }),
  ]);
  return buckets.list.map(bucket => {
    const period = portions.get(bucket)!;
    const before = portions.get(buckets.previous(bucket))!;
    // Looked up in the tree of this bucket's own book. A cost centre that isn't in it still gets a
    // bill, with blank names, which keeps one bill for each bucket and can still show what was
    // borne in the period before.
    const unit = nodeIn(period.book.tree, scope.unitId);
    const bill = new Bill({ scope, bucket, buckets, rates, period, before, currency: query.toCurrency || 'USD' });
    if (!unit) return bill.of({ id: scope.unitId, shortName: '', fullName: '' });
    const below = [...(unit.children ?? []), ...(unit.mounts ?? [])].map(node => bill.of(node));
    // Nodes without a single account line are dropped. Only one level is written: a child's
    // amounts cover all below it, but its own children list stays empty.
    return { ...bill.of(unit), children: below.filter(child => child.billByAccount!.length > 0) };
  });
}

/** An account's groups: the values by which it is divided, or a single one where that is done by resource. */
function groupsOf(entry: Entry) {
  const dimension = dimensionOf(layoutOf(entry.account, entry).groupBy);
  return (item: Parameters<typeof dimension>[0]): Group => {
    const groupKey = dimension(item);
    return { key: groupKey.key, groupKey };
  };
}

/** Sets the portions of a period beside those of the one before, for a cost centre with all below it. */
export function linesOf<L extends Label>(
  { book, curr, est }: PeriodPortions<L>,
  before: PeriodPortions<L> | undefined,
  unitId: string,
): Line<L>[] {
  const lines = new Map<string, Line<L>>();
  // Whichever portion brings a key first gives the line its entry, label and coverage; later ones
  // add only their sums. With curr added first, a key borne at 0.4 now and 0.6 before shows 0.4,
  // while one found only before shows 0.6.
  const add = (from: Book, portions: PeriodPortions<L>['est'], field: 'curr' | 'prev' | 'est') => {
    // If the unit isn't in this book's tree, no names are known and all portions of that book are
    // skipped.
    const unit = nodeIn(from.tree, unitId);
    const names = new Map(unit ? everyNode(unit).map(({ id, fullName }) => [id, fullName]) : []);
    for (const [key, { sums, ...portion }] of portions ?? []) {
      const unitName = names.get(portion.unitId);
      if (unitName === undefined) continue;
      const known = lines.get(key);
      if (known) known[field] = sums;
      else lines.set(key, { ...portion, unitName, [field]: sums });
    }
  };
  add(book, curr, 'curr');
  add(book, est, 'est');
  if (before) add(before.book, before.compared, 'prev');
  return [...lines.values()].filter(({ curr: now, prev, est: due }) =>
    [now, prev, due].some(sums => sums && !sums.isEmpty),
  );
}

/** Amounts in another currency, by the rates that the month was locked with, if it is. */
export function factorsOf(
  rates: Rates,
  { book, bucket }: { book: Book; bucket: string },
  before: { book: Book; bucket: string } | undefined,
  { own, currency }: { own: string; currency: string },
): Factors {
  // A book's rates are all against one base, so the quotient converts directly: with 0.9 for the
  // account's currency and 7.2 for the wanted one, the factor is 8. Otherwise the rate of the
  // bucket's month is used, 2024-03 for the day 2024-03-15.
  const factor = (of: { book: Book; bucket: string }) =>
    of.book.rates && own !== currency
      ? of.book.rates[currency]! / of.book.rates[own]!
      : rates.factor(own, currency, of.bucket.slice(0, 7));
  return { curr: factor({ book, bucket }), prev: before ? factor(before) : 1 };
}

type BillPeriod = {
  scope: Scope;
  bucket: string;
  buckets: Buckets;
  rates: Rates;
  period: PeriodPortions<Group>;
  before: PeriodPortions<Group>;
  currency: string;
};

/** Writes the bills of one period, for a cost centre and for those below it. */
class Bill {
  readonly #of: BillPeriod;

  constructor(of: BillPeriod) {
    this.#of = of;
  }

  of({ id, shortName, fullName }: Pick<UnitNode, 'id' | 'shortName' | 'fullName'>): UBill {
    const { scope, bucket, buckets, rates, period, before, currency } = this.#of;
    const lines = linesOf(period, before, id);
    const accounts = [...Map.groupBy(lines, ({ entry }) => entryKey(entry)).values()].map(list => this.#account(list));
    // Sorted before the grouping by currency, which keeps this order within each currency.
    accounts.sort((one, other) => other.payment.curr.total - one.payment.curr.total);
    const currencies = Map.groupBy(accounts, ({ currency: own }) => own);
    // The length is tested below because every is true of an empty list, which would mark an
    // organisation without accounts as lacking data.
    const { entries } = period.book;
    // The accounts are already in the bill's currency, so their total needs no factors. The totals
    // by currency start from the same amounts and go back with the factors in the opposite
    // direction: at a factor of 8, 10 became 80 and turns into 10 again.
    return {
      id,
      shortName,
      fullName,
      rulesetId: scope.ruleset.id,
      rulesetName: scope.ruleset.data.name,
      ...(lines[0]?.unitId === id && lines[0].entry.mountPoint ? { mountPoint: lines[0].entry.mountPoint } : {}),
      timestamp: bucket,
      granularity: buckets.granularity,
      currency,
      noData: entries.length > 0 && entries.every(entry => this.#noData(entry)),
      rateList: rates.listed([...currencies.keys(), currency], bucket.slice(0, 7)),
      ...addMoney(accounts),
      billByAccount: accounts.map(({ currency: _own, ...account }) => account),
      billByCurrency: [...currencies].map(([own, list]) => ({
        currency: own,
        ...addMoney(list, this.#factors(currency, own)),
      })),
      children: [],
    };
  }

  /**
   * The lines are those of one entry and never empty, so the first one can speak for all. The
   * extra currency serves the grouping in the bill and is taken off before the account is returned
   * there.
   */
  #account(lines: readonly Line<Group>[]): UBillAccount & { currency: string } {
    const { entry } = lines[0]!;
    const { account, mountPoint } = entry;
    const own = account.data.currency;
    const factors = this.#factors(own, this.#of.currency);
    const sum = (field: 'curr' | 'prev' | 'est') => sumOf(lines.flatMap(line => line[field] ?? []));
    // The est key is left out altogether when no line has a forecast, rather than being written as
    // a zero sum.
    const est = lines.some(line => line.est) ? { est: sum('est') } : {};
    const groups = lines.map(line => ({
      groupKey: line.label.groupKey,
      unitId: line.unitId,
      unitName: line.unitName,
      coverage: line.coverage,
      resourceCount: line.curr?.resources ?? 0,
      ...moneyOf(line, factors),
    }));
    groups.sort((one, other) => other.payment.curr.total - one.payment.curr.total);
    return {
      accountId: account.id,
      accountName: account.data.name,
      accountType: account.data.type,
      groupBy: layoutOf(account, entry).groupBy,
      isResourceMapping: entry.mode === 'resource',
      noData: this.#noData(entry),
      currency: own,
      ...(mountPoint ? { mountPoint } : {}),
      ...moneyOf({ curr: sum('curr'), prev: sum('prev'), ...est }, factors),
      groups,
    };
  }

  #factors(own: string, currency: string): Factors {
    const { rates, period, before, bucket, buckets } = this.#of;
    const now = { book: period.book, bucket };
    // Each period converts by its own book, so a locked month keeps its rates even when it is
    // compared with an open one.
    return factorsOf(rates, now, { book: before.book, bucket: buckets.previous(bucket) }, { own, currency });
  }

  #noData({ posted }: Entry): boolean {
    const { bucket, buckets } = this.#of;
    // Both ends count as covered: with charges up to 10 March, the day 10 March has data, 11 March
    // has none, and March as a month has some.
    return buckets.firstDay(bucket) > posted.until || buckets.lastDay(bucket) < posted.since;
  }
}
