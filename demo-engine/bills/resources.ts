/*
 * Turns an account's charges into costs per resource, in two ways. For lists, the charges of a
 * period and of its comparison are summed per item, converted by month and grouped by mrn; the
 * result is then shaped into summaries or filter choices. For a single resource, a breakdown is
 * read with one slot per item and gives bills per day or month, converted by that bucket's
 * factors. Both ways share the code that splits a resource into charge items, so amounts must
 * reach it with matching factors: 1 where they are converted already.
 */
import type {
  BillIncludes,
  ChargeItem,
  ChargeItemElement,
  Dimension,
  GroupKey,
  Granularity,
  RBill,
  ResourceBillSummary,
  TimePeriod,
} from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { addDays } from '../days.ts';
import type { Stored } from '../records.ts';
import { rowDimensions } from './accountBills.ts';
import { chosenItems, postedOf, readBreakdown, sliceAt } from './breakdown.ts';
import { sumCharges } from './charges.ts';
import { dimensionOf, type Item } from './items.ts';
import { moneyOf, sumOf, Sums, type Factors } from './money.ts';
import { loadRates } from './rates.ts';
import { quantitiesOf } from './usage.ts';

export type ResourceQuery = {
  /** First and last day. */
  timePeriod: TimePeriod;
  /** What fills the `prev` amounts. */
  comparison: TimePeriod | undefined;
  /** The period is a month, which is compared as its bill is. */
  granularity?: Granularity;
  toCurrency: string;
  includes: Partial<BillIncludes>;
  narrowing: Partial<BillIncludes>;
  /** A further dimension to list, as a tag. */
  groupBy?: string;
};

/** A resource with everything that it was charged for. */
export type ChargedResource = {
  /**
   * These share one mrn, and there is at least one, which the summary relies on when it describes
   * the resource by the first.
   */
  items: Item[];
  dims: Dimension[];
  curr: Sums;
  prev: Sums;
  /** The sums of one item. */
  sumsOf: (item: Item) => { curr: Sums | undefined; prev: Sums | undefined };
};

/** Amounts here are converted day by day already. */
const converted: Factors = { curr: 1, prev: 1 };

/** The resources that cost something in a period, in no order. */
export async function chargedResources(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  query: ResourceQuery,
): Promise<ChargedResource[]> {
  const [items, rates, posted] = await Promise.all([
    chosenItems(queries, account.number, query),
    loadRates(queries, today),
    postedOf(queries, account.number, today),
  ]);
  if (!posted) return [];
  const own = account.data.currency;
  const read = async (period: TimePeriod | undefined, isCompared = false) => {
    const sums = new Map<number, Sums>();
    if (!period) return sums;
    // Reading stops at the last posted day: a period to 2024-05-31 with bills until 2024-05-20
    // ends on the 20th.
    const end = period.end < posted.until ? period.end : posted.until;
    const span = { accounts: [account.number], start: period.start, end, by: 'monthly' } as const;
    for (const sum of await sumCharges(
      queries,
      span,
      items,
      items.map((_item, index) => index),
    )) {
      // The slots handed to sumCharges are indexes into items, so a slot leads straight back to
      // its item.
      const item = items[sum.slot]!;
      const known = sums.get(item.id) ?? new Sums();
      // Without a target currency the account's own stays, at factor 1. Sums.add multiplies the
      // quantity along with the money, so it is divided first: at factor 7, 200 cents become 1400,
      // while 10 units go in as 10/7 and come out as 10.
      const factor = rates.factor(own, query.toCurrency || own, sum.bucket);
      // Where compared has fields of its own, they replace the plain ones; without it the sum
      // stays as it is.
      const cents = isCompared ? { ...sum, ...sum.compared } : sum;
      // Quantities have no currency.
      known.add({ ...cents, quantity: cents.quantity / factor }, item.subscription, factor);
      sums.set(item.id, known);
    }
    return sums;
  };
  const [curr, prev] = await Promise.all([
    read(query.timePeriod),
    read(query.comparison, query.granularity === 'monthly'),
  ]);
  // A further dimension counts as a tag by the "::" in its name; other names are ignored here.
  const names = [...rowDimensions(account), ...(query.groupBy?.includes('::') ? [query.groupBy] : [])];
  const dimensions = names.map(name => ({ name, dimension: dimensionOf(name) }));
  return [...Map.groupBy(items, item => item.mrn).values()].flatMap(group => {
    const of = (sums: Map<number, Sums>) => sumOf(group.flatMap(item => sums.get(item.id) ?? []));
    const resource = { curr: of(curr), prev: of(prev) };
    // Goes by the current period's charges, not by cents: a resource charged only in the
    // comparison period is left out, while one whose amounts cancel out to zero stays.
    if (resource.curr.charges === 0) return [];
    return [
      {
        items: group,
        dims: dimensions.map(({ name, dimension }) => ({ groupBy: name, groupKey: dimension(group[0]!) })),
        ...resource,
        sumsOf: (item: Item) => ({ curr: curr.get(item.id), prev: prev.get(item.id) }),
      },
    ];
  });
}

export function summaryOf(
  { items, dims, curr, prev, sumsOf }: ChargedResource,
  account: Stored<'account'>,
  { timestamp, currency, brief }: { timestamp: string; currency: string; brief: boolean },
): ResourceBillSummary {
  const item = items[0]!;
  return {
    mrn: item.mrn,
    resourceId: item.resourceId,
    alias: item.resourceName === item.resourceId ? '' : item.resourceName,
    accountType: account.data.type,
    currency,
    timestamp,
    serviceCode: item.serviceCode,
    serviceName: item.serviceName,
    regionCode: item.regionCode,
    regionName: item.regionName,
    location: item.regionCode,
    resourceTypeCode: item.resourceTypeCode,
    resourceTypeName: item.resourceTypeName,
    billingObjectKind: item.objectKind,
    sourceResourceIds: null,
    dimList: brief ? null : dims,
    chargeItems: brief ? null : chargeItemsOf(items, sumsOf, converted, currency),
    ...moneyOf({ curr, prev }, converted),
  };
}

type Period = { curr?: Sums | undefined; prev?: Sums | undefined; est?: Sums | undefined };

function chargeItemsOf(
  items: readonly Item[],
  sumsOf: (item: Item) => Period,
  factors: Factors,
  currency: string,
): ChargeItem[] {
  // A line without current sums is dropped even if it has previous ones, so the previous amounts
  // of the charge items can add up to less than the resource's.
  const charged = items.filter(item => sumsOf(item).curr);
  return [...Map.groupBy(charged, item => item.chargeCode)].map(([code, lines]) => {
    const sum = (pick: (period: Period) => Sums | undefined) => sumOf(lines.flatMap(line => pick(sumsOf(line)) ?? []));
    const total = { curr: sum(({ curr }) => curr), prev: sum(({ prev }) => prev) };
    return {
      code,
      name: lines[0]!.chargeName,
      bill: { ...moneyOf(total, factors), currency },
      usageSum: quantitiesOf(lines[0]!.unit, total, factors).usageByUnit,
      elements: lines.map((line): ChargeItemElement => {
        const sums = sumsOf(line);
        return {
          key: `${code}-${line.orderType}-${line.firstDay}`,
          chargeType: line.orderType,
          regionCode: line.regionCode,
          regionName: line.regionName,
          spec: line.chargeCode,
          ...quantitiesOf(line.unit, sums, factors),
          runningPeriodByUnit: null,
          bill: { ...moneyOf(sums, factors), currency },
        };
      }),
    };
  });
}

/** The bills of one resource, one for each day or month in which it was charged or is expected to be. */
export async function resourceBills(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  query: {
    mrn: string;
    granularity: Granularity;
    timePeriod: TimePeriod;
    toCurrency: string;
    narrowing: Partial<BillIncludes>;
  },
): Promise<RBill[]> {
  // Filled by the callback while readBreakdown runs, so it may be read only after the await.
  let items: readonly Item[] = [];
  const includes = { dimensions: [{ key: 'mrn', values: [query.mrn] }] };
  const breakdown = await readBreakdown(queries, account, today, { ...query, includes }, chosen => {
    items = chosen;
    return chosen.map((_item, index) => index);
  });
  // Also guards the items[0] below.
  if (!breakdown || items.length === 0) return [];
  const { resourceTypeName, serviceName, regionName } = items[0]!;
  return breakdown.buckets.list.flatMap((timestamp): RBill[] => {
    const slices = breakdown.slices(timestamp);
    const factors = breakdown.factors(timestamp);
    // Slots are positions in items, and indexOf finds them because these are the same objects. An
    // item without a slice gets an empty period, which chargeItemsOf skips.
    const sumsOf = (item: Item) => sliceAt(slices, items.indexOf(item)) ?? {};
    // Without estimates est is an empty Sums, not undefined, so moneyOf doesn't fall back on the
    // current amounts: the expected invoice is 0 and no expected payment is told.
    const total = {
      curr: sumOf(slices.curr.values()),
      prev: sumOf(slices.prev.values()),
      // Unlike an account's bill, a resource's has no estimate for what is over.
      est: sumOf(slices.est?.values() ?? []),
    };
    // A bucket without charges stays if its estimate holds some cents, as for days still to come.
    if (total.curr.charges === 0 && total.est.isEmpty) return [];
    return [
      {
        timestamp,
        granularity: query.granularity,
        currency: breakdown.currency,
        noData: breakdown.noData(timestamp),
        ...moneyOf(total, factors),
        chargeItems: chargeItemsOf(items, sumsOf, factors, breakdown.currency),
        resourceTypeName,
        serviceName,
        regionName,
      },
    ];
  });
}

/** The values of every dimension among some resources, as the choices of a filter. */
export function dimensionValues(resources: readonly ChargedResource[]): { groupBy: string; groups: GroupKey[] }[] {
  const dims = resources.flatMap(resource => resource.dims);
  // Resources with the same key give one choice, with the groupKey of the last of them.
  return [...Map.groupBy(dims, ({ groupBy }) => groupBy)].map(([groupBy, list]) => ({
    groupBy,
    groups: [...new Map(list.map(({ groupKey }) => [groupKey.key, groupKey])).values()].sort((one, other) =>
      one.key.localeCompare(other.key),
    ),
  }));
}

/** As many days just before a period as it has itself. */
export function daysBefore({ start, end }: TimePeriod): TimePeriod {
  // Both ends count, hence the 1: from 2024-03-10 to 2024-03-16 is 6 + 1 = 7 days, which gives
  // 2024-03-03 to 2024-03-09. Plain dates parse as UTC, so no clock change makes a day shorter or
  // longer.
  const length = (Date.parse(end) - Date.parse(start)) / 86_400_000 + 1;
  return { start: addDays(start, -length), end: addDays(start, -1) };
}
