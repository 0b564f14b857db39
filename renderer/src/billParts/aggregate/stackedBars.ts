import type { GroupKey, List, Metric } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { EPSILON } from '#common/money.ts';

/** A bill, or anything else that splits into groups with what they cost. */
export interface StackedRecord {
  id: string;
  name: string;
  groups?: List<{ groupKey: GroupKey } & Record<Metric, { curr: { total: number } }>>;
}

export interface StackedBar {
  category: string;
  total: number;
  /** What each record adds, by its id. */
  amounts: Map<string, number>;
  /** The total's parts above and below zero. */
  costs: number;
  credits: number;
}

const MAX_BARS = 20;

const costsOf = ({ groups }: StackedRecord, metric: Metric) =>
  (groups ?? []).reduce((sum, group) => sum + Math.max(0, group[metric]?.curr?.total ?? 0), 0);

/** The order in which all charts of a view colour the records, so that each keeps its colour from chart to chart. */
export const largestFirst = <Record extends StackedRecord>(records: readonly Record[], metric: Metric): Record[] =>
  records
    .map(record => ({ record, costs: costsOf(record, metric) }))
    .toSorted((one, other) => other.costs - one.costs)
    .map(({ record }) => record);

/** The largest groups of several records, and the records that have something in them. */
export function stackedBars(records: readonly StackedRecord[], metric: Metric) {
  const found = new Map<string, StackedBar>();
  for (const { id, groups } of records) {
    for (const group of groups ?? []) {
      const category = groupKeyLabel(group.groupKey);
      const amount = group[metric]?.curr?.total ?? 0;
      let bar = found.get(category);
      if (!bar) found.set(category, (bar = { category, total: 0, amounts: new Map(), costs: 0, credits: 0 }));
      bar.total += amount;
      bar.amounts.set(id, (bar.amounts.get(id) ?? 0) + amount);
    }
  }
  const bars = [...found.values()].toSorted((one, other) => other.total - one.total).slice(0, MAX_BARS);
  for (const bar of bars) {
    for (const amount of bar.amounts.values()) bar[amount > 0 ? 'costs' : 'credits'] += amount;
  }
  const names = distinctNames(records);
  const series = records
    .filter(({ id }) => bars.some(({ amounts }) => Math.abs(amounts.get(id) ?? 0) > EPSILON))
    .map(({ id }) => ({ id, name: names.get(id)! }));
  return { bars, series };
}
