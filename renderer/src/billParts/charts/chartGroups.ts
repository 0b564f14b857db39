import type { Metric, UsageGroup } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { EPSILON } from '#common/money.ts';
import type { TreemapGroup, TreemapItem } from '#page/components/charts/treemapTree.ts';
import type { UsageChartRow } from './toUsageChartRows.ts';

/** A group of a bill with what it consists of, largest first. */
export type ChartGroup = TreemapGroup;
export type ChartItem = TreemapItem;

export const chargeItemLabel = ({
  chargeItemName,
  chargeItemCode,
}: Pick<UsageGroup, 'chargeItemName' | 'chargeItemCode'>) => chargeItemName || chargeItemCode || '—';

/** The rows, compared with those of another time. */
export function withPrevious(rows: readonly UsageChartRow[], before: readonly UsageChartRow[]): UsageChartRow[] {
  const nameOf = (row: UsageChartRow) => JSON.stringify([groupKeyLabel(row.groupKey), chargeItemLabel(row)]);
  const known = Map.groupBy(before, nameOf);
  return rows.map(row => {
    const name = nameOf(row);
    const same = known.get(name) ?? [];
    // Rows of one name are added up.
    known.delete(name);
    return {
      ...row,
      previousPayment: same.reduce((sum, { payment }) => sum + payment, 0),
      previousInvoice: same.reduce((sum, { invoice }) => sum + invoice, 0),
    };
  });
}

interface Sum {
  value: number;
  prev: number;
}

function add(sums: Map<string, Sum>, name: string, value: number, prev: number): void {
  const sum = sums.get(name);
  if (!sum) sums.set(name, { value, prev });
  else {
    sum.value += value;
    sum.prev += prev;
  }
}

const byValue = (one: { value: number }, other: { value: number }) => other.value - one.value;

/** The costs by group and charge item. Refunds have no place in charts of shares; columns can show them. */
export function aggregate(
  rows: readonly UsageChartRow[],
  metric: Metric,
  showDelta = true,
  withRefunds = false,
): ChartGroup[] {
  const groups = new Map<string, Map<string, Sum>>();
  for (const row of rows) {
    const [value, prev] =
      metric === 'invoice' ? [row.invoice, row.previousInvoice] : [row.payment, row.previousPayment];
    if (!((withRefunds ? Math.abs(value) : value) > EPSILON)) continue;
    const label = groupKeyLabel(row.groupKey);
    let items = groups.get(label);
    if (!items) groups.set(label, (items = new Map()));
    add(items, chargeItemLabel(row), value, prev);
  }
  return Array.from(groups, ([name, sums]): ChartGroup => {
    const items = Array.from(sums, ([item, { value, prev }]) => ({ name: item, value, ...(showDelta && { prev }) }));
    const total = (of: 'value' | 'prev') => Iterator.from(sums.values()).reduce((sum, each) => sum + each[of], 0);
    return { name, total: total('value'), ...(showDelta && { prev: total('prev') }), items: items.sort(byValue) };
  }).sort((one, other) => other.total - one.total);
}

/** What each charge item costs in all groups together; its rank gives its colour. Those that only refund come last. */
export function rankChargeItems(costs: readonly ChartGroup[], all = costs): ChartItem[] {
  const ranked = sumsByItem(costs);
  const names = new Set(ranked.map(({ name }) => name));
  return [...ranked, ...sumsByItem(all).filter(({ name }) => !names.has(name))];
}

function sumsByItem(groups: readonly ChartGroup[]): ChartItem[] {
  const sums = new Map<string, number>();
  for (const { items } of groups) {
    for (const { name, value } of items) sums.set(name, (sums.get(name) ?? 0) + value);
  }
  return Array.from(sums, ([name, value]) => ({ name, value })).sort(byValue);
}

export const MAX_SERIES = 8;
const MAX_BARS = 20;

export interface ChargeItemBar {
  name: string;
  /** One for each series; nothing where the group has no such costs. */
  values: (number | undefined)[];
}

/** One bar for each of the largest groups; charge items beyond the series share a last one. */
export function chargeItemBars(groups: readonly ChartGroup[], ranked: readonly ChartItem[]): ChargeItemBar[] {
  const seriesOf = new Map(ranked.map(({ name }, rank) => [name, Math.min(rank, MAX_SERIES)]));
  return groups.slice(0, MAX_BARS).map(({ name, items }) => {
    const values: (number | undefined)[] = Array.from({ length: Math.min(ranked.length, MAX_SERIES + 1) });
    for (const item of items) {
      const series = seriesOf.get(item.name)!;
      values[series] = (values[series] ?? 0) + item.value;
    }
    return { name, values };
  });
}
