/*
 * Draws daily bills as a filled area with up to two dashed lines over it: the forecast and, when
 * no metric is asked for, the invoice amounts. The points come from buildDailyPoints, and
 * dailyForecast derives the forecast line from them. Names and colours are settled once and used
 * by both the drawing and the legend below it, so a new series has to be added in both places.
 */
import { useId, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Area, ComposedChart, Line, ResponsiveContainer, Tooltip } from 'recharts';
import type { ABill, Metric } from '#common/billRecords.ts';
import { AreaGradient } from './AreaGradient.tsx';
import { ChartEmpty } from './ChartEmpty.tsx';
import { CHART_MOTION } from './chartTheme.ts';
import { DAILY_MARGIN, DailyAxes } from './DailyAxes.tsx';
import { buildDailyPoints, dailyForecast } from './dailyPoints.ts';
import { DailyTooltip } from './DailyTooltip.tsx';
import { loneDot } from './loneDot.tsx';
import { SeriesLegend } from './SeriesLegend.tsx';
import { tooltipLayer } from './tooltipLayer.ts';
import { useChartTheme } from './useChartTheme.ts';
import { useToday } from '../useToday.ts';

/**
 * Also the props of the bar chart, which always shows a single metric.
 */
export interface DailyChartProps {
  dailyBills: readonly ABill[];
  currency: string;
  /** Absent: payment, with the invoice beside it where the chart can show both. */
  metric?: Metric | undefined;
}

/** A bill day by day, with what is expected as a dashed line. */
export function DailyTrendChart({ dailyBills, currency, metric }: DailyChartProps) {
  const { t } = useTranslation('bills');
  const theme = useChartTheme();
  const gradient = useId();
  const today = useToday();
  const points = useMemo(() => buildDailyPoints(dailyBills, today), [dailyBills, today]);
  // Kept apart from the metric prop, because below an absent metric also means that the invoice
  // line is drawn; a default value would hide that difference.
  const shown = metric ?? 'payment';
  // Depends on the points memoized above: if they were rebuilt on every render, this would be too.
  const forecast = useMemo(() => dailyForecast(points, shown), [points, shown]);
  if (!points.length) return <ChartEmpty message={t('charts.noDailyData')} />;

  const [accent, second] = theme.colors;
  // Without "as const" the curve type would widen to string, which the Line props don't accept.
  const dashed = { type: 'monotone', dot: false, strokeDasharray: '4 4', ...CHART_MOTION } as const;
  const names = { payment: t('charts.legendPayment'), invoice: t('charts.legendInvoice') };
  // Decides on both the dashed line and its legend entry, so that neither appears without the
  // other.
  const hasForecast = points.some(point => point.forecast);
  // Shares the area's colour, as it continues the same metric; the hollow mark tells the two apart
  // in the legend.
  const expected = { name: t('subscriptionCalendar.forecast'), color: accent, hollow: true };
  return (
    <div className="flex h-full min-h-0 flex-col">
      <div className="min-h-0 flex-1">
        <ResponsiveContainer width="100%" height="100%">
          <ComposedChart data={points} margin={DAILY_MARGIN}>
            <defs>
              <AreaGradient id={gradient} color={accent} from={0.35} to={0} />
            </defs>
            <DailyAxes theme={theme} currency={currency} />
            <Tooltip
              {...tooltipLayer}
              cursor={{ stroke: theme.grid }}
              content={<DailyTooltip currency={currency} accentColor={accent} metric={shown} />}
            />
            <Area
              type="monotone"
              dataKey={shown}
              name={names[shown]}
              stroke={accent}
              strokeWidth={2}
              fill={`url(#${gradient})`}
              dot={loneDot}
              activeDot={{ r: 4 }}
              {...CHART_MOTION}
            />
            {hasForecast && <Line {...dashed} {...forecast} name={expected.name} stroke={accent} strokeWidth={2} />}
            {!metric && <Line {...dashed} dataKey="invoice" name={names.invoice} stroke={second} strokeWidth={1.5} />}
          </ComposedChart>
        </ResponsiveContainer>
      </div>
      <SeriesLegend
        series={[
          { name: names[shown], color: accent },
          ...(hasForecast ? [expected] : []),
          ...(metric ? [] : [{ name: names.invoice, color: second }]),
        ]}
      />
    </div>
  );
}
