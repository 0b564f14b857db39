import type { TFunction } from 'i18next';
import type { Metric } from '#common/billRecords.ts';
import type { K8sBill, K8sGroupBy } from '#page/api/K8sService.ts';
import { addUp } from '#page/components/charts/addUp.ts';
import type { TreemapGroup } from '#page/components/charts/treemapTree.ts';
import { primaryKey, secondaryKey } from '../groupKeys.ts';

/** As many columns as have room for their names. */
export const TOP_N = 20;

export const payOf = (row: K8sBill, metric: Metric) => row[metric]?.curr?.total ?? 0;

const byValue = (one: { value: number }, other: { value: number }) => other.value - one.value;

/** The largest groups, with refunds where they are that few. */
export function buildBars(
  rows: readonly K8sBill[],
  groupBy: K8sGroupBy,
  labelKey: string,
  top: number,
  metric: Metric,
  t: TFunction<'k8s'>,
): { name: string; value: number }[] {
  const sums = new Map<string, number>();
  for (const row of rows) {
    const name = primaryKey(row, groupBy, labelKey, t);
    sums.set(name, (sums.get(name) ?? 0) + payOf(row, metric));
  }
  return Array.from(sums, ([name, value]) => ({ name, value }))
    .sort(byValue)
    .slice(0, top);
}

/** Groups and what they consist of, for charts of shares. */
export const buildTreemapGroups = (
  rows: readonly K8sBill[],
  groupBy: K8sGroupBy,
  labelKey: string,
  metric: Metric,
  t: TFunction<'k8s'>,
): TreemapGroup[] =>
  addUp(
    rows.map(row => ({
      group: primaryKey(row, groupBy, labelKey, t),
      item: secondaryKey(row, groupBy, t),
      value: payOf(row, metric),
    })),
  );
