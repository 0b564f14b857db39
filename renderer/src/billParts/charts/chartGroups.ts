import type { Metric, UsageGroup } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { addUp } from '#page/components/charts/addUp.ts';
import type { TreemapGroup, TreemapItem } from '#page/components/charts/treemapTree.ts';
import type { UsageChartRow } from './toUsageChartRows.ts';

/** A group of a bill with what it consists of, largest first. */
export type ChartGroup = TreemapGroup;
export type ChartItem = TreemapItem;

export const chargeItemLabel = ({
  chargeItemName,
  chargeItemCode,
}: Pick<UsageGroup, 'chargeItemName' | 'chargeItemCode'>) => chargeItemName || chargeItemCode || '—';

/** The costs by group and charge item. */
export const aggregate = (rows: readonly UsageChartRow[], metric: Metric, showDelta = true): ChartGroup[] =>
  addUp(
    rows.map(row => {
      const [value, prev] =
        metric === 'invoice' ? [row.invoice, row.previousInvoice] : [row.payment, row.previousPayment];
      const [group, item] = [groupKeyLabel(row.groupKey), chargeItemLabel(row)];
      return { group, item, value, ...(showDelta && { prev }) };
    }),
  );

/** What each charge item costs in all groups together; its rank gives its colour. Those that only refund come last. */
export function rankChargeItems(groups: readonly ChartGroup[]): ChartItem[] {
  const sums = new Map<string, number>();
  for (const { items } of groups) {
    for (const { name, value } of items) sums.set(name, (sums.get(name) ?? 0) + value);
  }
  return Array.from(sums, ([name, value]) => ({ name, value })).sort((one, other) => other.value - one.value);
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
