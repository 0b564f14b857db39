import type { Dimension, GroupKey, OrderEntry, UnitValue, UsageBucket, UsageGroup } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import type { Stored } from '../records.ts';
import { getOrAdd, rowDimensions } from './accountBills.ts';
import { addUp, readBreakdown, sliceAt, type Breakdown, type BreakdownQuery, type Slices } from './breakdown.ts';
import { dimensionOf, type Item } from './items.ts';
import { moneyOf, units, type Factors, type Sums } from './money.ts';

export type UsageQuery = BreakdownQuery & {
  groupBy: string;
  /** "onDemand" or "subscription"; empty for both. */
  chargeType?: string;
  /** Leaves out the dimensions: one row for each charge item of a group. */
  skipDetail?: boolean;
  chargeItemKey?: string;
};

/** What a usage row is about. */
type Subject = { key: string; groupKey: GroupKey; item: Item; dims: Dimension[] };

/** A row's charges of one order type. */
type Cell = { row: number; orderType: string };

/** What was used, in rows by group, service and charge item, for each day or month of the period. */
export async function readUsage(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  query: UsageQuery,
): Promise<UsageBucket[]> {
  const rows = new Map<string, { index: number; subject: Subject }>();
  const cells = new Map<string, { index: number; cell: Cell }>();
  const breakdown = await readBreakdown(
    queries,
    account,
    today,
    query,
    items => {
      const subjectOf = subjectsOf(account, query);
      return items.map(item => {
        const subject = subjectOf(item);
        const row = getOrAdd(rows, subject.key, index => ({ index, subject }));
        return getOrAdd(cells, `${row.index} ${item.orderType}`, index => ({
          index,
          cell: { row: row.index, orderType: item.orderType },
        })).index;
      });
    },
    itemChoice(query),
  );
  if (!breakdown) return [];
  const subjects = [...rows.values()].map(({ subject }) => subject);
  const cellList = [...cells.values()].map(({ cell }) => cell);
  return breakdown.buckets.list.map(timestamp => ({
    timestamp,
    granularity: query.granularity,
    byGroup: rowsOf(breakdown, timestamp, query, subjects, cellList),
  }));
}

/** The label by which views name a charge item. */
const labelOf = (item: Item) => item.chargeName || item.chargeCode || '—';

function itemChoice({ chargeType, chargeItemKey }: UsageQuery): (item: Item) => boolean {
  return item =>
    (!chargeType || (chargeType === 'subscription') === item.subscription) &&
    (!chargeItemKey || labelOf(item) === chargeItemKey);
}

function subjectsOf(account: Stored<'account'>, { groupBy, skipDetail }: UsageQuery): (item: Item) => Subject {
  const dimension = dimensionOf(groupBy);
  const names = skipDetail ? [] : [...rowDimensions(account), ...(groupBy.includes('::') ? [groupBy] : [])];
  const rowKeys = names.map(name => ({ name, dimension: dimensionOf(name) }));
  return item => {
    const groupKey = dimension(item);
    const dims = rowKeys.map(row => ({ groupBy: row.name, groupKey: row.dimension(item) }));
    const key = [groupKey.key, item.serviceCode, item.chargeCode, ...dims.map(dim => dim.groupKey.key)].join('|');
    return { key, groupKey, item, dims };
  };
}

function rowsOf(
  breakdown: Breakdown,
  timestamp: string,
  { granularity }: UsageQuery,
  subjects: readonly Subject[],
  cells: readonly Cell[],
): UsageGroup[] {
  const factors = breakdown.factors(timestamp);
  const slices = breakdown.slices(timestamp);
  const byRow = (slots: Slices['curr']) => addUp([slots], slot => cells[slot]!.row);
  const grouped = { curr: byRow(slices.curr), prev: byRow(slices.prev), est: slices.est && byRow(slices.est) };
  const orders = ordersOf(slices.curr, cells, factors);
  const rows = subjects.flatMap((subject, row): UsageGroup[] => {
    const sums = sliceAt(grouped, row);
    if (!sums) return [];
    const { item, groupKey, key, dims } = subject;
    return [
      {
        uniqKey: key,
        dimListId: key,
        groupKey,
        dimList: dims,
        serviceCode: item.serviceCode,
        serviceName: item.serviceName,
        chargeItemCode: item.chargeCode,
        chargeItemName: item.chargeName,
        accountType: breakdown.account.data.type,
        bill: { ...moneyOf(sums, factors), timestamp, granularity, currency: breakdown.currency },
        ...quantitiesOf(item.unit, sums, factors),
        runningPeriodByUnit: [],
        orderList: orders.get(row) ?? [],
      },
    ];
  });
  return rows.sort((one, other) => other.bill.payment.curr.total - one.bill.payment.curr.total);
}

function ordersOf(curr: Slices['curr'], cells: readonly Cell[], factors: Factors): Map<number, OrderEntry[]> {
  const orders = new Map<number, OrderEntry[]>();
  for (const [slot, sums] of curr) {
    const { row, orderType: type } = cells[slot]!;
    const amount = ({ onDemand, subscription }: Sums['invoice']) => units(onDemand + subscription, factors.curr);
    const entry = { type, payment: amount(sums.payment), invoice: amount(sums.invoice), count: sums.charges };
    orders.set(row, [...(orders.get(row) ?? []), entry]);
  }
  return orders;
}

type Period = { curr?: Sums | undefined; prev?: Sums | undefined; est?: Sums | undefined };

/** How much was used, and what one unit of it cost. */
export function quantitiesOf(
  unit: string,
  { curr, prev, est = curr }: Period,
  factors: Factors,
): { usageByUnit: UnitValue[]; priceByUnit: UnitValue[] } {
  const quantity = (sums?: Sums) => rounded(sums?.quantity ?? 0, 6);
  // Charges are whole cents, so that a price worked out from them is known to some digits only.
  const price = (sums: Sums | undefined, factor: number) =>
    sums && sums.quantity > 0
      ? rounded((sums.price.onDemand + sums.price.subscription) * (factor / 100 / sums.quantity), 3)
      : 0;
  return {
    usageByUnit: [{ unit, curr: quantity(curr), prev: quantity(prev), est: quantity(est), attr: [] }],
    priceByUnit: [
      {
        unit,
        curr: price(curr, factors.curr),
        prev: price(prev, factors.prev),
        est: price(est, factors.curr),
        attr: [],
      },
    ],
  };
}

const rounded = (value: number, digits: number) => Number(value.toPrecision(digits));
