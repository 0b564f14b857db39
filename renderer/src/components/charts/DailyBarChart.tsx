/*
 * Draws daily bills as bars, from points that buildDailyPoints makes out of the bills and today's
 * date. Two series read the same points: one the metric itself, the other the key that estimateKey
 * gives for it. Both share their shape and stack through one set of props, and the tooltip gets
 * the same metric, so that bar and tooltip show the same amount.
 */
import { useId, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Bar, BarChart, ResponsiveContainer, Tooltip } from 'recharts';
import { AreaGradient } from './AreaGradient.tsx';
import { ChartEmpty } from './ChartEmpty.tsx';
import { CHART_MOTION } from './chartTheme.ts';
import { DAILY_MARGIN, DailyAxes } from './DailyAxes.tsx';
import { buildDailyPoints, estimateKey } from './dailyPoints.ts';
import { DailyTooltip } from './DailyTooltip.tsx';
import type { DailyChartProps } from './DailyTrendChart.tsx';
import { tooltipLayer } from './tooltipLayer.ts';
import { useChartTheme } from './useChartTheme.ts';
import { useToday } from '../useToday.ts';

/** A bill day by day as bars; what is expected stands paler behind the last posted day. */
export function DailyBarChart({ dailyBills, currency, metric = 'payment' }: DailyChartProps) {
  const { t } = useTranslation('bills');
  const theme = useChartTheme();
  // The fill refers to the gradient by id, and ids count for the whole page: a unique one keeps
  // several charts from taking each other's gradient.
  const gradient = useId();
  const today = useToday();
  const points = useMemo(() => buildDailyPoints(dailyBills, today), [dailyBills, today]);
  // Stands after all the hooks, which have to run in the same order on every render, with or
  // without points.
  if (!points.length) return <ChartEmpty message={t('charts.noDailyData')} />;

  const accent = theme.colors[0];
  const bar = {
    // A day has one of the two amounts: both stand in the middle of their day.
    stackId: 'day',
    radius: [3, 3, 0, 0] as [number, number, number, number],
    maxBarSize: 28,
    ...CHART_MOTION,
  };
  return (
    <ResponsiveContainer width="100%" height="100%">
      <BarChart data={points} margin={DAILY_MARGIN}>
        <defs>
          <AreaGradient id={gradient} color={accent} from={0.95} to={0.35} />
        </defs>
        <DailyAxes theme={theme} currency={currency} />
        <Tooltip
          {...tooltipLayer}
          cursor={{ fill: theme.cursorFill, stroke: 'none', radius: 4 }}
          content={<DailyTooltip currency={currency} accentColor={accent} metric={metric} />}
        />
        {points.some(point => point.forecast) && (
          <Bar
            {...bar}
            dataKey={estimateKey(metric)}
            name={t('subscriptionCalendar.forecast')}
            fill={accent}
            fillOpacity={0.3}
          />
        )}
        <Bar {...bar} dataKey={metric} name={t(`charts.${metric}`)} fill={`url(#${gradient})`} />
      </BarChart>
    </ResponsiveContainer>
  );
}
