/*
 * Answers detailed questions about a scope's costs: the rows of one account, the usage by charge
 * item, and the resources with the share that the scope bears. Each question supplies a labelling
 * function that first accepts or refuses an account's entry and then gives its items keys;
 * portions are collected under those keys and turned into lines by linesOf. Rows and usage go
 * through readLines, which compares one day or month with the one before. Resources are read month
 * by month over two free periods and put together afterwards, so their money is converted before
 * it is added.
 */
import { effectiveCoverage } from '#common/allocationRows.ts';
import type { Dimension, Granularity, GroupKey, TimePeriod, UBillAccountGroupRow } from '#common/billRecords.ts';
import type { UsageGroup } from '#common/billRecords.ts';
import { bucketsOf } from '../bills/periods.ts';
import { dimensionOf, type Item } from '../bills/items.ts';
import { moneyOf, sumOf, Sums, units } from '../bills/money.ts';
import { loadRates } from '../bills/rates.ts';
import type { ChargedResource } from '../bills/resources.ts';
import { quantitiesOf } from '../bills/usage.ts';
import { listMonths } from '../days.ts';
import { factorsOf, linesOf, type Line } from './bills.ts';
import type { Stored } from '../records.ts';
import { Books, type Entry, type Source } from './book.ts';
import type { Scope } from './domains.ts';
import { readPortions, type Label, type PortionQuery } from './portions.ts';
import { layoutOf } from './rows.ts';
import { mountNode } from './tree.ts';

/** Which costs of a scope a request is about. */
export type DetailQuery = {
  /** Empty for all accounts. */
  accountId: string;
  /**
   * When empty, rows and usage are given in USD, but resources in the currency of their own
   * account.
   */
  toCurrency: string;
  /** A value of what the account is divided by; empty for all. */
  groupKey?: string;
  /** "onDemand" or "subscription"; empty for both. */
  chargeType?: string;
};

/** A day or a month. */
export type Bucket = { granularity: Granularity; timestamp: string };

/**
 * The dimensions are kept in the label because the finished lines no longer hold the items they
 * came from.
 */
type Row = Label & { dims: Dimension[] };

/** What the cost centres of a scope bear of one account, by all that it can be grouped by. */
export async function accountRows(
  source: Source,
  scope: Scope,
  query: Bucket & { accountId: string; mountPointId: string; toCurrency: string },
): Promise<UBillAccountGroupRow[]> {
  const { lines, moneyIn } = await readLines(source, scope, query, entry => {
    // An entry without a mount counts as having an empty mount id, so an empty mountPointId
    // selects the organisation's own entry and not the mounted ones of the same account.
    if (entry.accountId !== query.accountId || (entry.mountPoint?.id ?? '') !== query.mountPointId) return undefined;
    const { dimsOf } = layoutOf(entry.account, entry);
    return (item): Row => {
      const dims = dimsOf(item);
      // Items that agree in every dimension get the same key and so fall under one label.
      return { key: dims.map(({ groupKey }) => groupKey.key).join('|'), dims };
    };
  });
  const rows = lines.map(line => ({
    unitId: line.unitId,
    unitName: line.unitName,
    coverage: line.coverage,
    dims: line.label.dims,
    ...moneyIn(line),
  }));
  return rows.sort((one, other) => other.payment.curr.total - one.payment.curr.total);
}

type Charged = Label & { item: Item; dims: Dimension[]; groupKey: GroupKey };

/** What was used, each charge item once for every account and cost centre that bears some of it. */
export async function allocatedUsage(source: Source, scope: Scope, query: Bucket & DetailQuery): Promise<UsageGroup[]> {
  const chosen = accountChoice(scope, query);
  const { lines, moneyIn, currency, factorsIn } = await readLines(source, scope, query, entry => {
    const chosenItem = chosen(entry);
    if (!chosenItem) return undefined;
    const { dimsOf, groupBy } = layoutOf(entry.account, entry);
    const group = dimensionOf(groupBy);
    return (item): Charged | undefined => {
      if (!chosenItem(item)) return undefined;
      const dims = dimsOf(item);
      // These parts decide what counts as the same charge. The account and cost centre aren't
      // among them, so the same uniqKey can appear in several rows that differ in those.
      const keys = [item.serviceCode, item.chargeCode, item.orderType, ...dims.map(({ groupKey }) => groupKey.key)];
      return { key: keys.join('|'), item, dims, groupKey: group(item) };
    };
  });
  const rows = lines.map((line): UsageGroup => {
    const { item, dims, groupKey, key } = line.label;
    const { account } = line.entry;
    const factors = factorsIn(line);
    // Used for the order list, which shows the current period only; hence the current factor
    // alone.
    const amount = ({ onDemand, subscription }: Sums['invoice']) => units(onDemand + subscription, factors.curr);
    // A line may exist only through its earlier or forecast sums, so empty sums stand in for
    // whichever is missing.
    const { curr = new Sums(), prev = new Sums() } = line;
    return {
      accountId: account.id,
      accountName: account.data.name,
      accountType: account.data.type,
      unitId: line.unitId,
      uniqKey: key,
      dimListId: key,
      groupKey,
      dimList: dims,
      serviceCode: item.serviceCode,
      serviceName: item.serviceName,
      regionName: item.regionName,
      chargeItemCode: item.chargeCode,
      chargeItemName: item.chargeName,
      bill: { ...moneyIn(line), timestamp: query.timestamp, granularity: query.granularity, currency },
      ...quantitiesOf(item.unit, line, factors),
      runningPeriodByUnit: [],
      resourceCount: { curr: curr.resources, prev: prev.resources },
      orderList: [
        { type: item.orderType, payment: amount(curr.payment), invoice: amount(curr.invoice), count: curr.charges },
      ],
      coverage: line.coverage,
    };
  });
  return rows.sort((one, other) => other.bill.payment.curr.total - one.bill.payment.curr.total);
}

/** Which of an account's items a request is about; none where it is about another account. */
function accountChoice({ unitId }: Scope, { accountId, groupKey, chargeType }: DetailQuery) {
  // Works in two steps: undefined refuses the whole entry, so that its items needn't be labelled,
  // and otherwise the returned test decides item by item.
  return (entry: Entry): ((item: Item) => boolean) | undefined => {
    // Without an accountId all entries pass, mounted ones included.
    if (accountId) {
      if (entry.accountId !== accountId) return undefined;
      // The mounted part of an account is asked for under its mount.
      if (entry.mountPoint && mountNode(entry.mountPoint.id) !== unitId) return undefined;
    }
    const group = dimensionOf(layoutOf(entry.account, entry).groupBy);
    // Empty choices let everything through. A chargeType other than "subscription" selects the
    // items that aren't subscriptions, so "onDemand" is not compared by name.
    return item =>
      (!groupKey || group(item).key === groupKey) &&
      (!chargeType || (chargeType === 'subscription') === item.subscription);
  };
}

/** The costs of a day or month beside those of the one before. */
async function readLines<L extends Label>(
  source: Source,
  scope: Scope,
  { granularity, timestamp, toCurrency }: Bucket & { toCurrency: string },
  labelsOf: PortionQuery<L>['labelsOf'],
) {
  // Start and end are the same bucket, so the list holds just the one asked for, and
  // buckets.before is its predecessor.
  const buckets = bucketsOf(granularity, { start: timestamp, end: timestamp });
  const [rates, portions] = await Promise.all([
    loadRates(source.database, source.today),
    readPortions(source, new Books(source, scope.domain, scope.ruleset.id), {
      by: granularity,
      start: buckets.firstDay(buckets.before),
      end: buckets.lastDay(timestamp),
      buckets: [buckets.before, timestamp],
      labelsOf,
      forecast: buckets,
    }),
  ]);
  const [before, now] = [portions.get(buckets.before)!, portions.get(timestamp)!];
  const currency = toCurrency || 'USD';
  // Worked out for each line, because the accounts of a scope may be billed in different
  // currencies.
  const factorsIn = ({ entry }: Line<L>) =>
    factorsOf(
      rates,
      { book: now.book, bucket: timestamp },
      { book: before.book, bucket: buckets.before },
      { own: entry.account.data.currency, currency },
    );
  return {
    lines: linesOf(now, before, scope.unitId),
    currency,
    factorsIn,
    moneyIn: (line: Line<L>) => moneyOf(line, factorsIn(line)),
  };
}

/** A resource with the part of its costs that a scope bears. */
export type BorneResource = ChargedResource & {
  account: Stored<'account'>;
  coverage: number;
  coverageParts: CoveragePart[];
};

/**
 * One month's share, at most 1, with the payment already in the currency of the answer.
 */
type CoveragePart = { month: string; coverage: number; payment: number };

/** The resources of one account that cost a scope something; a further choice goes by item. */
export async function allocatedResources(
  source: Source,
  scope: Scope,
  query: DetailQuery & { timePeriod: TimePeriod; comparison: TimePeriod; granularity?: Granularity },
  choice: (item: Item) => boolean = () => true,
): Promise<BorneResource[]> {
  const chosen = accountChoice(scope, query);
  const labelsOf = (entry: Entry) => {
    // Only an explicit false rules an account out; one where the setting is absent is still read.
    const chosenItem = entry.account.data.hasResourceBill === false ? undefined : chosen(entry);
    if (!chosenItem) return undefined;
    const { dimsOf } = layoutOf(entry.account, entry);
    return (item: Item) =>
      chosenItem(item) && choice(item) ? { key: String(item.id), whole: item.mrn, item, dimsOf } : undefined;
  };
  // Both reads below share these books, so a month's book that both periods need is loaded only
  // once.
  const books = new Books(source, scope.domain, scope.ruleset.id);
  const rates = await loadRates(source.database, source.today);
  // Gives a flat list with one element for each item, month and bearing cost centre. The same item
  // can therefore occur many times, which the grouping further down relies on.
  const read = async ({ start, end }: TimePeriod, isCompared = false) => {
    const buckets = listMonths(start.slice(0, 7), end.slice(0, 7));
    const periods = await readPortions(source, books, { by: 'monthly', start, end, buckets, labelsOf });
    // No earlier period is passed to linesOf, so the sums to be reported must sit in curr; for a
    // comparison the compared portions are put in that place.
    return [...periods].flatMap(([month, period]) =>
      linesOf({ ...period, curr: isCompared ? period.compared : period.curr }, undefined, scope.unitId).map(
        ({ label, coverage, curr, entry }) => {
          const own = entry.account.data.currency;
          const currency = query.toCurrency || own;
          // Converting by month here, before anything is added, lets each month use its own rates.
          // Afterwards all sums of a resource are in one currency and can be added freely.
          const factors = factorsOf(rates, { book: period.book, bucket: month }, undefined, { own, currency });
          return {
            item: label.item,
            dimsOf: label.dimsOf,
            account: entry.account,
            month,
            coverage,
            sums: converted(curr!, factors.curr),
          };
        },
      ),
    );
  };
  const [now, before] = await Promise.all([
    read(query.timePeriod),
    read(query.comparison, query.granularity === 'monthly'),
  ]);
  const [currOf, prevOf] = [now, before].map(lines => Map.groupBy(lines, ({ item }) => item.id));
  // Starts from the current period alone: a resource that had costs only in the comparison period
  // isn't listed.
  return [...Map.groupBy(now, ({ item }) => item.mrn).values()].map(lines => {
    // Reduces the repeats over months and cost centres to one item for each id.
    const items = [...new Map(lines.map(({ item }) => [item.id, item])).values()];
    const coverageParts = [...Map.groupBy(lines, ({ month }) => month)].map(([month, parts]) => {
      const { onDemand, subscription } = sumOf(parts.map(({ sums }) => sums)).payment;
      // Adds the shares of all lines in the month. Cost centres with 0.3 and 0.5 give 0.8, while
      // two items borne in full would give 2 and are held at 1.
      const coverage = Math.min(
        1,
        parts.reduce((sum, part) => sum + part.coverage, 0),
      );
      // Rounding to six places removes floating-point residue, so 0.1 + 0.2 is reported as 0.3.
      // The factor is 1 because the sums were converted earlier.
      return { month, coverage: Math.round(coverage * 1e6) / 1e6, payment: units(onDemand + subscription, 1) };
    });
    // The default covers items without any lines in a period, whose lookup gives undefined; they
    // come out as empty sums.
    const sums = (list: typeof now = []) => sumOf(list.map(line => line.sums));
    // The earlier sums take in only items that the resource also has now. The order of the fields
    // matters as well: reverse changes coverageParts in place, after effectiveCoverage has seen
    // the months in their first order.
    return {
      account: lines[0]!.account,
      items,
      dims: lines[0]!.dimsOf(items[0]!),
      curr: sums(lines),
      prev: sums(items.flatMap(item => prevOf!.get(item.id) ?? [])),
      sumsOf: item => ({ curr: sums(currOf!.get(item.id)), prev: sums(prevOf!.get(item.id)) }),
      coverage: effectiveCoverage(coverageParts),
      coverageParts: coverageParts.reverse(),
    };
  });
}

/** Money in another currency; quantities have none. */
function converted(sums: Sums, factor: number): Sums {
  const total = new Sums();
  total.addAll(sums, factor);
  // Set after addAll so that the factor can't touch it: 10 units at a factor of 7 stay 10 units
  // while the money is multiplied.
  total.quantity = sums.quantity;
  return total;
}
