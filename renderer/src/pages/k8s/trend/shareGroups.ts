import type { TFunction } from 'i18next';
import type { Metric } from '#common/billRecords.ts';
import type { K8sGroupBy, K8sGroupedTrendPoint } from '#page/api/K8sService.ts';
import type { TreemapGroup } from '#page/components/charts/treemapTree.ts';
import { trendAmount } from '../charts/buildTrend.ts';
import { trendGroupName, trendItemName } from '../groupKeys.ts';

/** A range's groups and what they consist of, largest first. Refunds have no place in charts of shares. */
export function shareGroups(
  points: readonly K8sGroupedTrendPoint[],
  groupBy: K8sGroupBy,
  kind: Metric,
  t: TFunction<'k8s'>,
): TreemapGroup[] {
  const groups = new Map<string, Map<string, number>>();
  for (const point of points) {
    const amount = trendAmount(point, kind);
    if (!(amount > 0)) continue;
    const name = trendGroupName(point, groupBy, t);
    let items = groups.get(name);
    if (!items) groups.set(name, (items = new Map()));
    const item = trendItemName(point, groupBy, t);
    items.set(item, (items.get(item) ?? 0) + amount);
  }
  return Array.from(groups, ([name, sums]) => {
    const items = Array.from(sums, ([item, value]) => ({ name: item, value }));
    items.sort((one, other) => other.value - one.value);
    return { name, total: items.reduce((sum, { value }) => sum + value, 0), items };
  }).sort((one, other) => other.total - one.total);
}

/** What each group cost in a range, largest first, refunds included. */
export function structureRows(points: readonly K8sGroupedTrendPoint[], groupBy: K8sGroupBy, t: TFunction<'k8s'>) {
  const sums = new Map<string, number>();
  for (const point of points) {
    const name = trendGroupName(point, groupBy, t);
    sums.set(name, (sums.get(name) ?? 0) + trendAmount(point, 'payment'));
  }
  return Array.from(sums, ([name, value]) => ({ name, value })).sort((one, other) => other.value - one.value);
}
