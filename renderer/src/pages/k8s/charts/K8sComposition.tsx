/*
 * Adds bill rows up to groups and draws them as bars, a pie or a treemap. Bars need flat sums, the
 * other two need groups with their parts, so there are two builders and only the one that the type
 * calls for does any work. Its result is checked for emptiness once, before the choice of chart.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import type { K8sBill, K8sGroupBy } from '#page/api/K8sService.ts';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import type { GroupChartType } from '#page/components/charts/panel/GroupChartToggle.tsx';
import { NestedTreemap } from '#page/components/charts/NestedTreemap.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { idleLabel } from '../groupKeys.ts';
import { CompositionPie } from './CompositionPie.tsx';
import { buildBars, buildTreemapGroups, TOP_N } from './compositionGroups.ts';
import { GroupBars } from './GroupBars.tsx';
import { groupColors } from './groupColors.ts';

interface K8sCompositionProps {
  rows: readonly K8sBill[];
  groupBy: K8sGroupBy;
  labelKey: string;
  metric: Metric;
  currency: string;
  type: GroupChartType;
  /** Stands in the place of a chart that has nothing to show. */
  noData: string;
}

/** Where a cluster's cost goes. */
export function K8sComposition({ rows, groupBy, labelKey, metric, currency, type, noData }: K8sCompositionProps) {
  const { t } = useTranslation('k8s');
  const { colors } = useChartTheme();
  const isBars = type === 'bar';
  // Cut to the largest `TOP_N` groups; the other two types get all that their builder returns.
  const bars = useMemo(
    () => (isBars ? buildBars(rows, groupBy, labelKey, TOP_N, metric, t) : []),
    [isBars, rows, groupBy, labelKey, metric, t],
  );
  const groups = useMemo(
    () => (isBars ? [] : buildTreemapGroups(rows, groupBy, labelKey, metric, t)),
    [isBars, rows, groupBy, labelKey, metric, t],
  );
  // The list that was not asked for is always empty, so both being empty means that the chosen
  // chart has nothing to show.
  if (!bars.length && !groups.length) return <ChartEmpty message={noData} />;
  if (type === 'pie') return <CompositionPie groups={groups} currency={currency} metric={metric} />;
  if (type === 'treemap') return <NestedTreemap groups={groups} currency={currency} />;
  // Bars arrive sorted by value, so position is rank, and `fills` has one colour for each.
  const names = bars.map(({ name }) => name);
  const fills = groupColors(names, idleLabel(t), colors);
  return <GroupBars bars={bars.map((bar, rank) => ({ ...bar, color: fills[rank]! }))} currency={currency} />;
}
