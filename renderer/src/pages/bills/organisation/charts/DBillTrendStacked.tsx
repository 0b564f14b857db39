import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Granularity, Metric, UBill } from '#common/billRecords.ts';
import { formatAxisNumber } from '#page/components/charts/axisTexts.ts';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import { StackedTrend } from '#page/components/charts/StackedTrend.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { type TrendDimension, trendSeries } from './trendSeries.ts';

interface DBillTrendStackedProps {
  bills: readonly UBill[];
  dimension: TrendDimension;
  metric: Metric;
  currency: string;
  granularity: Granularity;
  /** Said where there is nothing to draw. */
  empty: string;
}

/** A range period by period, each a column of its largest parts. */
export function DBillTrendStacked({ bills, dimension, metric, currency, granularity, empty }: DBillTrendStackedProps) {
  const { t } = useTranslation('bills');
  const { colors } = useChartTheme();
  const others = t('charts.others');
  const { series, rows } = useMemo(
    () => trendSeries(bills, { dimension, metric, granularity }, others),
    [bills, dimension, metric, granularity, others],
  );
  if (series.length === 0) return <ChartEmpty message={empty} />;
  const coloured = series.map((name, place) => ({ name, color: colors[place % colors.length]! }));
  return <StackedTrend series={coloured} rows={rows} currency={currency} formatValue={formatAxisNumber} />;
}
