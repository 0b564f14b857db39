import { useId, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Area, Bar, ComposedChart, Line, ResponsiveContainer, Tooltip } from 'recharts';
import { AreaGradient } from '#page/components/charts/AreaGradient.tsx';
import { ChartTooltip } from '#page/components/charts/ChartTooltip.tsx';
import { CHART_MOTION } from '#page/components/charts/chartTheme.ts';
import { loneDot } from '#page/components/charts/loneDot.tsx';
import { SeriesLegend } from '#page/components/charts/SeriesLegend.tsx';
import { StackPart } from '#page/components/charts/StackPart.tsx';
import { TimeAxes } from '#page/components/charts/TimeAxes.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { capSeries } from '../data/foldSeries.ts';
import type { PanelChartModel, PanelRow } from '../data/PanelChartModel.ts';
import { currencySymbol, tickText } from './axisLabels.ts';
import { useSeriesColors } from './useSeriesColors.ts';

interface TimeChartProps {
  model: PanelChartModel;
  /** Stacked; otherwise as lines, and a single series as an area. */
  asBars: boolean;
  formatValue: (value: number) => string;
}

/** A panel's values from day to day or month to month. */
export function TimeChart({ model, asBars, formatValue }: TimeChartProps) {
  const { t } = useTranslation('bills');
  const theme = useChartTheme();
  const colorAt = useSeriesColors();
  const gradient = useId();
  const othersLabel = t('charts.others');
  const { rows, series } = useMemo(() => capSeries(model, othersLabel), [model, othersLabel]);
  const symbol = model.usageMode ? '' : currencySymbol(model.currency);
  const isSingle = series.length === 1;

  const marks = series.map((name, place) => {
    const mark = {
      dataKey: ({ values }: PanelRow) => values[place],
      name,
      ...CHART_MOTION,
    };
    const curve = {
      ...mark,
      type: 'monotone',
      stroke: colorAt(place),
      strokeWidth: 2,
      dot: loneDot,
      activeDot: { r: 3 },
    } as const;
    const key = String(place);
    if (asBars) {
      const isTop = place === series.length - 1;
      return (
        <Bar
          key={key}
          {...mark}
          fill={colorAt(place)}
          stackId="all"
          shape={StackPart}
          maxBarSize={40}
          radius={isTop ? [4, 4, 0, 0] : 0}
        />
      );
    }
    return isSingle ? <Area key={key} {...curve} fill={`url(#${gradient})`} /> : <Line key={key} {...curve} />;
  });
  return (
    <div className="flex h-full min-h-0 flex-col gap-1.5">
      <div className="min-h-0 flex-1">
        <ResponsiveContainer width="100%" height="100%">
          <ComposedChart
            data={[...rows]}
            stackOffset="sign"
            barCategoryGap="20%"
            margin={{ top: 8, right: 12, bottom: 4, left: 0 }}
          >
            <defs>
              <AreaGradient id={gradient} color={colorAt(0)} from={0.22} to={0} />
            </defs>
            <TimeAxes
              theme={theme}
              dataKey="timestamp"
              formatValue={(value, step) => tickText(value, step, symbol)}
              valueWidth={26}
            />
            <Tooltip
              {...tooltipLayer}
              cursor={asBars ? { fill: theme.cursorFill, stroke: 'none' } : { stroke: theme.grid }}
              content={
                <ChartTooltip formatValue={formatValue} hideName={isSingle} sortByValue pinLastName={othersLabel} />
              }
            />
            {marks}
          </ComposedChart>
        </ResponsiveContainer>
      </div>
      {!isSingle && (
        <SeriesLegend series={series.map((name, place) => ({ name, color: colorAt(place) }))} className="max-h-9" />
      )}
    </div>
  );
}
