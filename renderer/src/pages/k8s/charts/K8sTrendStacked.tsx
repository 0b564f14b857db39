/*
 * Fetches a cluster's cost by group over a span of time and draws it as stacked bars or lines. The
 * points go through `buildTrend`, which gives the series and one row for each period; colours are
 * then matched to the series by position. Loading, failure and an empty span are shown in place of
 * the chart, in that order.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import type { K8sGroupBy, K8sSpan } from '#page/api/K8sService.ts';
import type { K8sScope } from '#page/api/useK8sBills.ts';
import { useK8sGroupedTrend } from '#page/api/useK8sTrend.ts';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import { formatAxisCurrency } from '#page/components/charts/axisTexts.ts';
import { ChartError } from '#page/components/charts/panel/ChartError.tsx';
import { ChartLoading } from '#page/components/charts/panel/ChartLoading.tsx';
import { StackedTrend } from '#page/components/charts/StackedTrend.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { idleLabel } from '../groupKeys.ts';
import { buildTrend, MAX_SERIES } from './buildTrend.ts';
import { groupColors } from './groupColors.ts';

export type TrendChartType = 'bar' | 'line';

interface K8sTrendStackedProps extends K8sScope, K8sSpan {
  groupBy: K8sGroupBy;
  labelKey: string;
  chartType: TrendChartType;
  metric?: Metric;
}

/**
 * Cuts 2026-02-03 to 03; the month is the same all along a daily trend of one month.
 */
const dayOfMonth = (day: string) => day.slice(8);
/**
 * Cuts 2026-07-01 to 2026-07, and leaves 2026-07 as it is.
 */
const monthOf = (day: string) => day.slice(0, 7);

/** A cluster's largest groups day by day or month by month. */
export function K8sTrendStacked(props: K8sTrendStackedProps) {
  // A caller that offers no choice of metric gets payments.
  const { currency, groupBy, labelKey, granularity, from, to, chartType, metric = 'payment' } = props;
  const { t } = useTranslation('k8s');
  const { colors, axisTick } = useChartTheme();
  // The props serve twice, once as the scope of the cluster and once as the span of time.
  const { data, loading, error, refresh } = useK8sGroupedTrend(props, props, groupBy, labelKey);
  // Must stay above the returns below, because hooks have to run in the same order at each render.
  // Until there is data it works on an empty list.
  const { series, rows } = useMemo(() => buildTrend(data ?? [], groupBy, metric, t), [data, groupBy, metric, t]);
  if (loading) return <ChartLoading />;
  if (error) return <ChartError message={error} onRetry={refresh} />;
  if (!rows.length) return <ChartEmpty message={t('empty.noBillData', { month: `${from} ~ ${to}` })} />;
  // Has a colour for the collected rest too, but that one is passed over. The rest is told by its
  // position, index `MAX_SERIES`, and not by its name, which a group might bear itself.
  const fills = groupColors(series, idleLabel(t), colors);
  return (
    <StackedTrend
      // All others together must not look like one of the groups.
      series={series.map((name, index) => ({ name, color: index < MAX_SERIES ? fills[index]! : axisTick }))}
      rows={rows}
      currency={currency}
      asLines={chartType === 'line'}
      formatValue={(amount, step) => formatAxisCurrency(amount, currency, step)}
      formatTime={granularity === 'daily' ? dayOfMonth : monthOf}
    />
  );
}
