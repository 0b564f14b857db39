import type { TFunction } from 'i18next';
import type { Metric } from '#common/billRecords.ts';
import type { K8sGroupBy, K8sGroupedTrendPoint } from '#page/api/K8sService.ts';
import { addUp } from '#page/components/charts/addUp.ts';
import type { TreemapGroup } from '#page/components/charts/treemapTree.ts';
import { trendAmount } from '../charts/buildTrend.ts';
import { trendGroupName, trendItemName } from '../groupKeys.ts';

/** A range's groups and what they consist of, largest first. */
export const shareGroups = (
  points: readonly K8sGroupedTrendPoint[],
  groupBy: K8sGroupBy,
  metric: Metric,
  t: TFunction<'k8s'>,
): TreemapGroup[] =>
  addUp(
    points.map(point => ({
      group: trendGroupName(point, groupBy, t),
      item: trendItemName(point, groupBy, t),
      value: trendAmount(point, metric),
    })),
  );

/** What each group cost in a range, largest first, refunds included. */
export function structureRows(points: readonly K8sGroupedTrendPoint[], groupBy: K8sGroupBy, t: TFunction<'k8s'>) {
  const sums = new Map<string, number>();
  for (const point of points) {
    const name = trendGroupName(point, groupBy, t);
    sums.set(name, (sums.get(name) ?? 0) + trendAmount(point, 'payment'));
  }
  return Array.from(sums, ([name, value]) => ({ name, value })).sort((one, other) => other.value - one.value);
}
