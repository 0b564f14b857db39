import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Bar, BarChart, ResponsiveContainer, Tooltip } from 'recharts';
import type { Granularity, Metric, UBill } from '#common/billRecords.ts';
import { formatCompactNumber, formatCurrency } from '#common/money.ts';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import { ChartTooltip } from '#page/components/charts/ChartTooltip.tsx';
import { CHART_MOTION } from '#page/components/charts/chartTheme.ts';
import { SeriesLegend } from '#page/components/charts/SeriesLegend.tsx';
import { TimeAxes } from '#page/components/charts/TimeAxes.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { type TrendDimension, type TrendRow, trendSeries } from './trendSeries.ts';

interface DBillTrendStackedProps {
  bills: readonly UBill[];
  dimension: TrendDimension;
  metric: Metric;
  currency: string;
  granularity: Granularity;
}

/** A range period by period, each a column of its largest parts. */
export function DBillTrendStacked({ bills, dimension, metric, currency, granularity }: DBillTrendStackedProps) {
  const { t } = useTranslation('bills');
  const theme = useChartTheme();
  const others = t('charts.others');
  const { series, rows } = useMemo(
    () => trendSeries(bills, { dimension, metric, granularity }, others),
    [bills, dimension, metric, granularity, others],
  );
  if (series.length === 0) return <ChartEmpty message={t('allocation.noData')} />;
  const coloured = series.map((name, place) => ({
    id: String(place),
    name,
    color: theme.colors[place % theme.colors.length]!,
  }));
  return (
    <div className="flex h-full min-h-0 flex-col gap-2">
      <div className="min-h-0 flex-1">
        <ResponsiveContainer width="100%" height="100%">
          <BarChart data={rows} stackOffset="sign" margin={{ top: 8, right: 8, bottom: 0, left: 0 }}>
            <TimeAxes theme={theme} dataKey="period" formatValue={formatCompactNumber} />
            <Tooltip
              {...tooltipLayer}
              cursor={{ fill: theme.cursorFill, radius: 6 }}
              content={<ChartTooltip formatValue={value => formatCurrency(value, currency)} />}
            />
            {coloured.map(({ id, name, color }, place) => (
              <Bar
                key={id}
                dataKey={({ values }: TrendRow) => values[place]}
                name={name}
                fill={color}
                stackId="parts"
                maxBarSize={56}
                radius={place === coloured.length - 1 ? [5, 5, 0, 0] : 0}
                {...CHART_MOTION}
              />
            ))}
          </BarChart>
        </ResponsiveContainer>
      </div>
      <SeriesLegend series={coloured} className="max-h-14" />
    </div>
  );
}
