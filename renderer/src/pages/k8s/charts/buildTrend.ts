/*
 * Turns grouped points into table form for a stacked chart: a list of series and, for each period,
 * one value per series. It goes over the points twice, since the ranking needs the totals of the
 * whole span before any value can be put in its place.
 */
import type { TFunction } from 'i18next';
import type { Metric } from '#common/billRecords.ts';
import type { K8sGroupBy, K8sGroupedTrendPoint } from '#page/api/K8sService.ts';
import type { StackedTrendRow } from '#page/components/charts/StackedTrend.tsx';
import { trendGroupName } from '../groupKeys.ts';

/** Series that keep their names. */
export const MAX_SERIES = 8;

/**
 * Any metric but the invoice reads `total`; a missing amount counts as 0.
 */
export const trendAmount = (point: K8sGroupedTrendPoint, metric: Metric) =>
  (metric === 'invoice' ? point.invoice : point.total) ?? 0;

export interface GroupedTrend {
  /** Names, largest first; what has no series of its own comes last. */
  series: string[];
  /**
   * In order of period, with `values` in the order of `series`.
   */
  rows: StackedTrendRow[];
}

export function buildTrend(
  points: readonly K8sGroupedTrendPoint[],
  groupBy: K8sGroupBy,
  metric: Metric,
  t: TFunction<'k8s'>,
): GroupedTrend {
  const totals = new Map<string, number>();
  for (const point of points) {
    const name = trendGroupName(point, groupBy, t);
    totals.set(name, (totals.get(name) ?? 0) + trendAmount(point, metric));
  }
  const ranked = [...totals].sort(([, one], [, other]) => other - one).map(([name]) => name);
  // Ranks 0 to 7 keep their place, and all from 8 on share place 8, where the series of the others
  // stands.
  const places = new Map(ranked.map((name, rank) => [name, Math.min(rank, MAX_SERIES)]));
  const series = ranked.slice(0, MAX_SERIES);
  if (ranked.length > MAX_SERIES) series.push(t('charts.others'));

  const rows = new Map<string, number[]>();
  for (const point of points) {
    let values = rows.get(point.timestamp);
    // Starting from zeros gives a group without a point in this period a 0 and not a gap.
    if (!values) rows.set(point.timestamp, (values = series.map(() => 0)));
    values[places.get(trendGroupName(point, groupBy, t))!]! += trendAmount(point, metric);
  }
  return {
    series,
    rows: Array.from(rows, ([period, values]) => ({ period, values })).sort((one, other) =>
      one.period < other.period ? -1 : 1,
    ),
  };
}
