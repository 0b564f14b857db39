import type { TFunction } from 'i18next';
import type { Metric } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import type { K8sBill, K8sGroupBy } from '#page/api/K8sService.ts';
import type { TreemapGroup } from '#page/components/charts/treemapTree.ts';
import { primaryKey, secondaryKey } from '../groupKeys.ts';

/** As many columns as have room for their names. */
export const TOP_N = 20;

export const payOf = (row: K8sBill, kind: Metric) => row[kind]?.curr?.total ?? 0;

const byValue = (one: { value: number }, other: { value: number }) => other.value - one.value;

/** The largest groups, with refunds where they are that few. */
export function buildBars(
  rows: readonly K8sBill[],
  groupBy: K8sGroupBy,
  labelKey: string,
  top: number,
  kind: Metric,
  t: TFunction<'k8s'>,
): { name: string; value: number }[] {
  const sums = new Map<string, number>();
  for (const row of rows) {
    const name = primaryKey(row, groupBy, labelKey, t);
    if (name) sums.set(name, (sums.get(name) ?? 0) + payOf(row, kind));
  }
  return Array.from(sums, ([name, value]) => ({ name, value }))
    .sort(byValue)
    .slice(0, top);
}

/** Groups and what they consist of, for charts of shares: refunds only lessen what they belong to. */
export function buildTreemapGroups(
  rows: readonly K8sBill[],
  groupBy: K8sGroupBy,
  labelKey: string,
  kind: Metric,
  t: TFunction<'k8s'>,
): TreemapGroup[] {
  const groups = new Map<string, { total: number; items: Map<string, number> }>();
  for (const row of rows) {
    const name = primaryKey(row, groupBy, labelKey, t);
    if (!name) continue;
    let group = groups.get(name);
    if (!group) groups.set(name, (group = { total: 0, items: new Map() }));
    const value = payOf(row, kind);
    const item = secondaryKey(row, groupBy, t);
    group.total += value;
    group.items.set(item, (group.items.get(item) ?? 0) + value);
  }
  return Array.from(groups, ([name, { total, items }]) => ({ name, total, items: largestItems(items) }))
    .filter(({ total }) => total > EPSILON)
    .sort((one, other) => other.total - one.total);
}

const largestItems = (items: ReadonlyMap<string, number>) =>
  Array.from(items, ([name, value]) => ({ name, value }))
    .filter(({ value }) => value > EPSILON)
    .sort(byValue);
