/*
 * Folds bills and usage answers into table rows. Each aggregation walks its periods once, finds
 * the row of an entry in a Map by a key made from its identity, and adds to it in place. Bills
 * give either trend rows with points or, flattened first, detail rows with uniform columns; usage
 * gives full rows over all periods or brief rows within each period. Whatever is added to in place
 * is a fresh object or a clone, so the caller's data stays as it was. Rows come out in the order
 * in which their keys first appear.
 */
import { byTimestamp } from './byTimestamp.ts';
import type { ABill, Amount, BillDetailRow, BillGroup, BillMoney, Dimension, GroupKey, List } from './billRecords.ts';
import type { OrderEntry, UnitValue, UsageBucket, UsageGroup, UsagePeriod } from './billRecords.ts';
import { groupKeyLabel } from './groupKeyLabel.ts';
import { addOn, sumMoney, zeroAmount } from './mergeBills.ts';
import { EPSILON } from './money.ts';
import { listedPeriodOf } from './periodKeyOf.ts';

/** The rows of one account's bill and usage, over one period or several. */

interface Totals {
  price: number;
  invoice: number;
  coupon: number;
  payment: number;
}

/**
 * The totals at the top are the sums of the points in `months`. `id` is the group's label, so
 * groups that share a label share a row.
 */
export interface TrendGroupRow extends Totals {
  id: string;
  groupKey: GroupKey;
  /** One point for each month, or day of daily bills. A month that is there in part is named by its days. */
  months: (Totals & { month: string })[];
}

/**
 * `id` is the JSON text of the sorted dimensions, the same text that decided which rows were
 * merged.
 */
export interface AggregatedDetailRow extends BillDetailRow {
  id: string;
}

export interface BriefUsageRow {
  groupKey: GroupKey;
  serviceCode?: string;
  serviceName?: string;
  chargeItemCode?: string;
  chargeItemName?: string;
  bill: Record<'payment' | 'invoice', { curr: Amount }>;
  usageByUnit: Pick<UnitValue, 'unit' | 'curr'>[];
  orderList: OrderEntry[];
}

export interface BriefUsageAnswer {
  data: { usageList: { timestamp: string; byGroup: BriefUsageRow[] }[] };
}

/**
 * Anything but a number counts as 0, so a numeric string can't turn an addition into joined text.
 */
const number = (value: unknown) => (typeof value === 'number' ? value : 0);

/**
 * Called without a bill it gives a new object of zeros, which serves as the start of a sum.
 */
const totalsOf = (bill?: Partial<BillMoney> | null): Totals => ({
  price: number(bill?.price?.total),
  invoice: number(bill?.invoice?.curr?.total),
  coupon: number(bill?.coupon?.total),
  payment: number(bill?.payment?.curr?.total),
});

function addTotals(target: Totals, { price, invoice, coupon, payment }: Totals) {
  target.price += price;
  target.invoice += invoice;
  target.coupon += coupon;
  target.payment += payment;
}

/**
 * The spread comes first so that a null or absent key or description is replaced by an empty text
 * while other members survive.
 */
const nameOf = (groupKey?: GroupKey | null): GroupKey => ({
  ...groupKey,
  key: groupKey?.key ?? '',
  desc: groupKey?.desc ?? '',
});

/**
 * Compares by code units, which puts labels such as 2024-01 and 2024-01-31 in order of time
 * without regard to locale.
 */
const byText = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/** The groups of several periods, one row each with a point for every period. */
export function aggregateTrendGroups(bills: readonly ABill[]): TrendGroupRow[] {
  const rows = new Map<string, { groupKey: GroupKey; sum: Totals; points: Map<string, Totals> }>();
  for (const bill of bills) {
    // Bills with the same label add up in one point.
    const label = listedPeriodOf(bill);
    for (const group of bill.groups ?? []) {
      const id = groupKeyLabel(group.groupKey);
      let row = rows.get(id);
      if (!row) rows.set(id, (row = { groupKey: nameOf(group.groupKey), sum: totalsOf(), points: new Map() }));
      let point = row.points.get(label);
      if (!point) row.points.set(label, (point = totalsOf()));
      const totals = totalsOf(group);
      addTotals(row.sum, totals);
      addTotals(point, totals);
    }
  }
  // The test is on the sums, not on the points: a group with 5 in one month and -5 in the next is
  // dropped if its invoices cancel out as well. Price and coupon alone don't keep a row.
  return [...rows]
    .filter(([, { sum }]) => Math.abs(sum.payment) > EPSILON || Math.abs(sum.invoice) > EPSILON)
    .map(([id, { groupKey, sum, points }]) => ({
      id,
      groupKey,
      ...sum,
      months: Array.from(points, ([month, totals]) => ({ month, ...totals })).sort((a, b) => byText(a.month, b.month)),
    }));
}

type WithRows = { groups?: List<Pick<BillGroup, 'groupKey' | 'rows'>> };

/** The detail rows of all groups. Each names its group's dimension, which the engine leaves out. */
export function flattenABillDetailRows(bills: readonly WithRows[], groupBy?: string): BillDetailRow[] {
  const named = !!groupBy && groupBy !== 'total';
  const flat: BillDetailRow[] = [];
  for (const bill of bills) {
    for (const { groupKey, rows } of bill.groups ?? []) {
      for (const row of rows ?? []) {
        const dims = row.dims ?? [];
        // A row that already names the dimension is passed on as it is. Any other gets a shallow
        // copy with the group's dimension in front, so the input keeps its own `dims`.
        const complete = !named || dims.some(dim => dim.groupBy === groupBy);
        flat.push(complete ? row : { ...row, dims: [{ groupBy, groupKey }, ...dims] });
      }
    }
  }
  return flat;
}

const keyOf = ({ groupKey }: Dimension) => groupKey?.key || groupKey?.desc || '';
/**
 * A fixed locale keeps the keys the same on every machine.
 */
const { compare } = new Intl.Collator('en');

/** One row for each combination of dimensions, whatever order they come in; all rows list them in the same order. */
export function aggregateABillDetailRows(bills: readonly WithRows[], groupBy?: string): AggregatedDetailRow[] {
  // Sorting by dimension name makes the order irrelevant: region A with tag x, and tag x with
  // region A, both give [["region","A"],["tag","x"]]. JSON keeps names and values apart whatever
  // characters they hold.
  const buckets = Map.groupBy(flattenABillDetailRows(bills, groupBy), ({ dims }) =>
    JSON.stringify((dims ?? []).map(dim => [dim.groupBy, keyOf(dim)]).sort(([a = ''], [b = '']) => compare(a, b))),
  );
  const columns = new Set<string>();
  // The first row of a bucket is enough, because the key contains the dimension names and so all
  // rows of a bucket have the same ones. The order of first appearance becomes the order of the
  // columns.
  for (const [first] of buckets.values()) for (const dim of first!.dims ?? []) columns.add(dim.groupBy);
  return Array.from(buckets, ([id, rows]) => {
    const first = rows[0]!;
    const dims = Array.from(
      columns,
      column => first.dims?.find(dim => dim.groupBy === column) ?? { groupBy: column, groupKey: { key: '', desc: '' } },
    );
    // The order of the spreads matters: the sums replace the first row's amounts, and the aligned
    // dimensions replace its own.
    return { ...first, ...sumMoney(rows), id, dims };
  });
}

/**
 * `attr` is copied too, since a plain spread would leave clone and source with the same array.
 */
export function cloneUnit(unit: UnitValue): UnitValue {
  return { ...unit, attr: unit.attr ? [...unit.attr] : [] };
}

const cloneUnits = (units: List<UnitValue> | undefined) => units?.map(cloneUnit) ?? [];

/** Quantities add up within their unit. */
export function mergeUnitPairs(...lists: readonly (List<UnitValue> | undefined)[]): UnitValue[] {
  // Starting from an empty list, the first unit of each name is cloned in, so the given lists are
  // never changed.
  const merged: UnitValue[] = [];
  for (const list of lists) if (list) addUnits(merged, list);
  return merged;
}

/** The same in place. */
export function addUnits(target: UnitValue[], source: readonly UnitValue[]): void {
  // The lists hold one to three units, where looking through them beats any index.
  for (const unit of source) {
    const known = target.find(({ unit: name }) => name === unit.unit);
    if (known) {
      // Only the three quantities change; the other members stay those of the entry that came
      // first.
      known.curr = number(known.curr) + number(unit.curr);
      known.prev = number(known.prev) + number(unit.prev);
      known.est = number(known.est) + number(unit.est);
    } else {
      // A clone, because a later unit of the same name is added onto this very object.
      target.push(cloneUnit(unit));
    }
  }
}

/** Orders add up within their type. */
function addOrders(target: OrderEntry[], source: readonly OrderEntry[]) {
  for (const order of source) {
    const known = target.find(({ type }) => type === order.type);
    if (known) {
      known.payment = number(known.payment) + number(order.payment);
      known.invoice = number(known.invoice) + number(order.invoice);
      known.count = number(known.count) + number(order.count);
    } else {
      target.push({ ...order });
    }
  }
}

/**
 * Built from the source row and not from the merged one, so the point shows what this period alone
 * contributed.
 */
export function periodPoint(timestamp: string, row: UsageGroup): UsagePeriod {
  return {
    timestamp,
    ...totalsOf(row.bill),
    usageByUnit: cloneUnits(row.usageByUnit),
    priceByUnit: cloneUnits(row.priceByUnit),
  };
}

/**
 * The usage rows of several periods, one for each identity with a point for every period. Posted amounts and
 * quantities add up; unit prices, estimates and all else stay those of the first period.
 */
export function aggregateUsageGroups(buckets: readonly UsageBucket[]): UsageGroup[] {
  const rows = new Map<string, UsageGroup>();
  for (const { timestamp, byGroup } of buckets) {
    for (const row of byGroup ?? []) {
      // Rows with neither identifier all fall under the empty id and merge into one.
      const id = row.uniqKey || row.dimListId || '';
      let kept = rows.get(id);
      // The first row is cloned and not added, or it would count twice. With 2 and then 3 the sum
      // is 5 and the points are 2 and 3. An identity listed twice in one bucket gets two points of
      // the same timestamp.
      if (kept) addUsage(kept, row);
      else rows.set(id, (kept = cloneUsage(row)));
      if (timestamp) (kept.periods ??= []).push(periodPoint(timestamp, row));
    }
  }
  for (const { periods } of rows.values()) periods?.sort(byTimestamp);
  return [...rows.values()];
}

const cloneAmount = (amount: Amount | undefined): Amount => (amount ? { ...amount } : zeroAmount());

/**
 * Fills in the amounts and lists that `addUsage` writes to, so that it can add without checking
 * for gaps. Points that the incoming row carries are dropped, as the caller collects new ones. An
 * absent payment estimate stays absent, while an absent invoice estimate becomes zero.
 */
function cloneUsage(row: UsageGroup): UsageGroup {
  const { bill } = row;
  const { price, coupon, arrears, payment, invoice, discount } = bill ?? {};
  return {
    ...row,
    bill: {
      ...bill,
      price: cloneAmount(price),
      coupon: cloneAmount(coupon),
      arrears: cloneAmount(arrears),
      payment: {
        curr: cloneAmount(payment?.curr),
        prev: cloneAmount(payment?.prev),
        ...(payment?.est && { est: { ...payment.est } }),
      },
      invoice: {
        curr: cloneAmount(invoice?.curr),
        prev: cloneAmount(invoice?.prev),
        est: cloneAmount(invoice?.est),
      },
      discount: { curr: cloneAmount(discount?.curr), prev: cloneAmount(discount?.prev) },
    },
    usageByUnit: cloneUnits(row.usageByUnit),
    priceByUnit: cloneUnits(row.priceByUnit),
    runningPeriodByUnit: cloneUnits(row.runningPeriodByUnit),
    orderList: row.orderList?.map(order => ({ ...order })) ?? [],
    periods: undefined,
  };
}

/**
 * `kept` must come from `cloneUsage`, which is what the non-null assertions below rely on.
 * Discount, arrears, unit prices and the bill's estimates are left out on purpose of the rule
 * above and stay those of the first row.
 */
function addUsage(kept: UsageGroup, { bill, usageByUnit, runningPeriodByUnit, orderList }: UsageGroup) {
  const sum = kept.bill;
  addOn(sum.price, bill?.price);
  addOn(sum.coupon, bill?.coupon);
  addOn(sum.payment.curr, bill?.payment?.curr);
  addOn(sum.payment.prev, bill?.payment?.prev);
  addOn(sum.invoice.curr, bill?.invoice?.curr);
  addOn(sum.invoice.prev, bill?.invoice?.prev);
  if (usageByUnit) addUnits(kept.usageByUnit!, usageByUnit);
  if (runningPeriodByUnit) addUnits(kept.runningPeriodByUnit!, runningPeriodByUnit);
  if (orderList) addOrders(kept.orderList!, orderList);
}

/** What the composition of a bill by type needs of a usage answer, and no more. */
export function toBriefUsageModel(answer: { data?: { usageList?: List<UsageBucket> } | null }): BriefUsageAnswer {
  const usageList = (answer.data?.usageList ?? []).map(({ timestamp, byGroup }) => {
    // A new map for each period, so rows merge within a period and never across two.
    const rows = new Map<string, BriefUsageRow>();
    for (const row of byGroup ?? []) {
      const { groupKey, serviceCode, serviceName, chargeItemCode, chargeItemName } = row;
      const { key, desc } = nameOf(groupKey);
      // A code wins over a name, so rows with the same code merge even if their names differ; the
      // name counts only where the code is empty.
      const id = JSON.stringify([key, desc, serviceCode || serviceName, chargeItemCode || chargeItemName]);
      let brief = rows.get(id);
      if (!brief) {
        const bill = { payment: { curr: zeroAmount() }, invoice: { curr: zeroAmount() } };
        const names = { serviceCode, serviceName, chargeItemCode, chargeItemName };
        rows.set(id, (brief = { groupKey: { key, desc }, ...names, bill, usageByUnit: [], orderList: [] }));
      }
      addOn(brief.bill.payment.curr, row.bill?.payment?.curr);
      addOn(brief.bill.invoice.curr, row.bill?.invoice?.curr);
      for (const { type, payment, invoice, count } of row.orderList ?? []) {
        // Built anew from four members, which leaves any further member of the engine's order out
        // of the brief answer.
        const order = { type, payment: number(payment), invoice: number(invoice), count: number(count) };
        addOrders(brief.orderList, [order]);
      }
      for (const { unit, curr } of row.usageByUnit ?? []) {
        const known = brief.usageByUnit.find(({ unit: name }) => name === unit);
        // `known.curr` needs no check here, since it was made a number when the unit was first
        // listed.
        if (known) known.curr += number(curr);
        else brief.usageByUnit.push({ unit, curr: number(curr) });
      }
    }
    return { timestamp, byGroup: [...rows.values()] };
  });
  return { data: { usageList } };
}
