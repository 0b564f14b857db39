import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Area, ComposedChart, Legend, Line, ResponsiveContainer, Tooltip } from 'recharts';
import { AreaGradient } from '#page/components/charts/AreaGradient.tsx';
import { formatAxisCurrency } from '#page/components/charts/axisTexts.ts';
import { AXIS_TICK_FONT_SIZE, CHART_MOTION } from '#page/components/charts/chartTheme.ts';
import { DAILY_MARGIN } from '#page/components/charts/DailyAxes.tsx';
import { TimeAxes } from '#page/components/charts/TimeAxes.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { TrendTooltip } from '#page/components/charts/TrendTooltip.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import type { TrendPoint } from './trendPoints.ts';

interface TrendAreaProps {
  points: readonly TrendPoint[];
  currency: string;
  /** Of the amounts. */
  name: string;
  /** Names the line of the points' `group`. */
  highlightGroup?: string | undefined;
}

/** Periods as an area, with what is expected as a dashed line. */
export function TrendArea({ points, currency, name, highlightGroup }: TrendAreaProps) {
  const { t } = useTranslation('bills');
  const theme = useChartTheme();
  const gradient = useId();
  const accent = theme.colors[0];
  return (
    <ResponsiveContainer width="100%" height="100%">
      <ComposedChart data={[...points]} margin={DAILY_MARGIN}>
        <defs>
          <AreaGradient id={gradient} color={accent} from={0.35} to={0} />
        </defs>
        <TimeAxes
          theme={theme}
          dataKey="label"
          formatValue={(amount, step) => formatAxisCurrency(amount, currency, step)}
        />
        <Tooltip
          {...tooltipLayer}
          cursor={{ stroke: theme.grid }}
          content={({ active, payload }) => (
            <TrendTooltip
              active={active}
              point={payload?.[0]?.payload as TrendPoint | undefined}
              currency={currency}
              accentColor={accent}
            />
          )}
        />
        <Legend
          verticalAlign="top"
          align="right"
          height={24}
          iconType="plainline"
          iconSize={14}
          itemSorter={null}
          wrapperStyle={{ fontSize: AXIS_TICK_FONT_SIZE }}
          labelStyle={{ color: theme.legend }}
        />
        <Area
          type="monotone"
          dataKey="value"
          name={name}
          stroke={accent}
          strokeWidth={2}
          fill={`url(#${gradient})`}
          dot={{ r: 3, fill: accent, strokeWidth: 0 }}
          activeDot={{ r: 4 }}
          connectNulls={false}
          {...CHART_MOTION}
        />
        {highlightGroup !== undefined && (
          <Line
            type="monotone"
            dataKey="group"
            name={highlightGroup}
            stroke={theme.colors[4]}
            strokeWidth={2}
            dot={false}
            {...CHART_MOTION}
          />
        )}
        {points.some(({ estimation }) => estimation !== null) && (
          <Line
            type="monotone"
            dataKey="estimation"
            name={t('subscriptionCalendar.forecast')}
            stroke={accent}
            strokeWidth={2}
            strokeDasharray="4 4"
            dot={{ r: 3, fill: theme.panelBg, stroke: accent, strokeDasharray: '' }}
            connectNulls={false}
            {...CHART_MOTION}
          />
        )}
      </ComposedChart>
    </ResponsiveContainer>
  );
}
