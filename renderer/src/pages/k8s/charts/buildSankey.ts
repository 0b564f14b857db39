import type { TFunction } from 'i18next';
import type { Metric } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import type { K8sBill, K8sGroupBy } from '#page/api/K8sService.ts';
import { type SankeyGraph, SankeyGraphBuilder } from '#page/components/charts/sankeyGraph.ts';
import { idleLabel, primaryKey, secondaryKey } from '../groupKeys.ts';
import { payOf } from './compositionGroups.ts';

/** Nodes of a column that keep their names. */
const CAP = 12;

interface Flow {
  value: number;
  group: string;
  /** Absent where the group consists of nothing, like spare capacity. */
  item?: string;
}

/** The keys of the largest nodes; all others are one. */
function topKeys(totals: ReadonlyMap<string, number>): ReadonlySet<string> {
  const ranked = [...totals].sort(([, one], [, other]) => other - one);
  return new Set(ranked.slice(0, CAP).map(([key]) => key));
}

/** How the cluster's cost flows to its groups and on to what they consist of. Refunds can't flow. */
export function buildSankey(
  rows: readonly K8sBill[],
  groupBy: K8sGroupBy,
  labelKey: string,
  metric: Metric,
  t: TFunction<'k8s'>,
): SankeyGraph {
  const idle = idleLabel(t);
  const totals = { group: new Map<string, number>(), item: new Map<string, number>() };
  const flows = rows.flatMap((row): Flow[] => {
    const value = payOf(row, metric);
    if (value <= EPSILON) return [];
    const group = primaryKey(row, groupBy, labelKey, t);
    if (group === idle) return [{ value, group }];
    const item = secondaryKey(row, groupBy, t);
    totals.group.set(group, (totals.group.get(group) ?? 0) + value);
    totals.item.set(item, (totals.item.get(item) ?? 0) + value);
    return [{ value, group, item }];
  });
  const kept = { group: topKeys(totals.group), item: topKeys(totals.item) };

  const graph = new SankeyGraphBuilder();
  // What is together has an id that no name gives: a namespace may be called "Others" itself.
  const node = (column: 'group' | 'item', key: string) =>
    kept[column].has(key) ? graph.node(`${column} ${key}`, key) : graph.node(column, t('charts.others'));
  const total = graph.node('total', t('charts.total'));
  for (const { value, group, item } of flows) {
    if (item === undefined) {
      graph.link(total, graph.node('idle', idle), value);
      continue;
    }
    const source = node('group', group);
    const target = node('item', item);
    graph.link(total, source, value);
    graph.link(source, target, value);
  }
  return graph.build();
}
