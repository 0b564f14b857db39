/*
 * Draws a period's daily cost as an area, with dashed lines for the forecast and, if asked, for
 * the other metric. The card merges posted and expected rows into one point per day, then works
 * out from these points which marks, legend entries and captions apply. It shows a loading state,
 * an error, the chart or an empty notice, in that order of precedence. `TrendChart` is memoised
 * and gets its points from a memo in the card, so redrawing depends on the callers keeping their
 * row arrays stable.
 */
import { memo, useId, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import {
  Area,
  CartesianGrid,
  ComposedChart,
  DefaultZIndexes,
  Line,
  ReferenceDot,
  ReferenceLine,
  ResponsiveContainer,
  Tooltip,
  XAxis,
} from 'recharts';
import type { Metric } from '#common/billRecords.ts';
import { type BillRow, type DailyTrendPoint, dailyEstimateTrend } from '#common/estimates.ts';
import { AreaGradient } from '#page/components/charts/AreaGradient.tsx';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import { AXIS_TICK_FONT_SIZE, CHART_MOTION, TIME_AXIS_TICKS } from '#page/components/charts/chartTheme.ts';
import { dailyForecast, estimateKey, formatDayLabel } from '#page/components/charts/dailyPoints.ts';
import { formatAxisCurrency } from '#page/components/charts/axisTexts.ts';
import { loneDot } from '#page/components/charts/loneDot.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { ValueAxis } from '#page/components/charts/ValueAxis.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { cn } from '#page/components/classNames.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { ChartError } from '#page/components/charts/panel/ChartError.tsx';
import { useToday } from '#page/components/useToday.ts';
import { BillCard } from './BillCard.tsx';
import { DailyTrendTooltip } from './DailyTrendTooltip.tsx';
import { LineSample } from './LineSample.tsx';
import { METRIC_LEGENDS, otherMetric } from './metricLegends.ts';

export interface DBillDailyTrendCardProps {
  /** What was posted, one record for each day. */
  rows: readonly BillRow[];
  /** What is expected: of these only those marked `noData` count. */
  forecastRows?: readonly BillRow[];
  /**
   * Written like `2024-03-01`, as is today's date: the card compares them as text, which gives the
   * order in time only for this form.
   */
  start: string;
  end: string;
  currency: string;
  periodLabel?: string | undefined;
  /** A day to mark. */
  selectedDay?: string | undefined;
  /**
   * Wins over an error and over rows already present.
   */
  loading?: boolean;
  error?: string | null | undefined;
  /** Offered with the error. */
  onRetry?: () => unknown;
  /**
   * Leaves out the period under the title and the caption at the foot. The marks in the chart
   * stay.
   */
  hideDateLabels?: boolean;
  /**
   * The metric drawn as the area, which also decides whose estimates and whose peak are shown.
   */
  metric?: Metric;
  /** Draws the other metric as well. */
  compareMetrics?: boolean;
}

/**
 * One shared array. A new `[]` as the default would differ at each render, so the points would be
 * computed and the chart drawn again every time.
 */
const NO_ROWS: readonly BillRow[] = [];

/** The cost of each day of a period, and of the days to come as far as they can be told. */
export function DBillDailyTrendCard({
  rows,
  forecastRows = NO_ROWS,
  start,
  end,
  currency,
  periodLabel,
  selectedDay,
  loading = false,
  error,
  onRetry,
  hideDateLabels = false,
  metric = 'payment',
  compareMetrics = false,
}: DBillDailyTrendCardProps) {
  const { t } = useTranslation('bills');
  const today = useToday();
  // `today` is among the dependencies, so the points are computed anew when the day changes.
  const points = useMemo(
    () => dailyEstimateTrend(rows, forecastRows, start, end, today),
    [rows, forecastRows, start, end, today],
  );

  // Read from the points, not from `end`. Without points it is today, and then only `start`
  // decides whether today is shown.
  const lastDay = points.at(-1)?.date ?? today;
  const showsToday = start <= today && today <= lastDay;
  // Only a day with a point has a place on the axis. Today has a mark of its own, so selecting it
  // adds no second line.
  const markedDay = points.some(({ date }) => date === selectedDay) && selectedDay !== today ? selectedDay : undefined;
  // An estimate of either metric is enough, whichever one is drawn.
  const hasForecast = points.some(({ paymentEST, invoiceEST }) => paymentEST !== null || invoiceEST !== null);
  // The fields that can put something into the chart. The other metric's estimates are not among
  // them, since only the main metric gets a forecast line.
  const shown = [metric, estimateKey(metric), ...(compareMetrics ? [otherMetric(metric)] : [])] as const;
  // Null is a gap, but zero is data: a month of days at 0 draws a flat line and not the empty
  // notice.
  const hasData = points.some(point => shown.some(field => point[field] !== null));

  const title = t('billOverview.briefView.costTrend');
  // Parts that do not apply are false or undefined and drop out. With 5 March selected on 10 March
  // it reads `03-05 · Today 03-10`.
  const caption = [
    markedDay && formatDayLabel(markedDay),
    showsToday && `${t('common:datePicker.today')} ${formatDayLabel(today)}`,
  ].filter(Boolean);
  return (
    <BillCard
      title={title}
      subtitle={!hideDateLabels && periodLabel}
      className="h-full min-h-64"
      actions={
        <ul className="flex flex-wrap items-center gap-x-4 text-caption text-muted-foreground">
          {(compareMetrics ? (['payment', 'invoice'] as const) : [metric]).map(each => {
            // The main metric has the solid sample. The compared one is dashed and muted, like its
            // line in the chart.
            const isMain = each === metric;
            return (
              <li key={each} className={cn('flex items-center gap-1.5', isMain && 'font-medium text-foreground')}>
                <LineSample dashed={!isMain} muted={!isMain} />
                {t(METRIC_LEGENDS[each])}
              </li>
            );
          })}
          {hasForecast && (
            <li className="flex items-center gap-1.5">
              <LineSample dashed />
              {t('subscriptionCalendar.forecast')}
            </li>
          )}
        </ul>
      }
    >
      <div className="min-h-0 flex-1 px-4 pb-2">
        {loading ? (
          <LoadingState variant="table" label={t('loading')} />
        ) : error ? (
          <ChartError message={error} onRetry={onRetry} />
        ) : hasData ? (
          <TrendChart
            points={points}
            currency={currency}
            metric={metric}
            compareMetrics={compareMetrics}
            hasForecast={hasForecast}
            today={showsToday ? today : undefined}
            markedDay={markedDay}
          />
        ) : (
          <ChartEmpty message={t('charts.noDailyData')} />
        )}
      </div>
      {!hideDateLabels && caption.length > 0 && (
        <div className="tnum shrink-0 px-4 pb-3 text-right text-caption text-muted-foreground">
          {caption.join(' · ')}
        </div>
      )}
    </BillCard>
  );
}

/**
 * Compared one by one with the last props. All but `points` are plain values, so an object or
 * function made at each render would defeat the memo if added here.
 */
interface TrendChartProps {
  points: DailyTrendPoint[];
  currency: string;
  metric: Metric;
  compareMetrics: boolean;
  hasForecast: boolean;
  /**
   * Undefined when today lies outside the period, which leaves its line out.
   */
  today: string | undefined;
  markedDay: string | undefined;
}

/** Drawing it costs far more than comparing what it is given: the page around it is drawn at every word of the engine's. */
const TrendChart = memo(function TrendChart(props: TrendChartProps) {
  const { points, currency, metric, compareMetrics, hasForecast, today, markedDay } = props;
  const theme = useChartTheme();
  // Unique on the page, so that several charts do not take each other's gradient.
  const gradient = useId();
  const accent = theme.colors[0];
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: theme.axisTick };
  // Spread onto the forecast line as its props, after `dashed`, so whatever it sets takes
  // precedence over the shared style.
  const forecast = useMemo(() => dailyForecast(points, metric), [points, metric]);
  const peak = peakOf(points, metric);
  // With round ends a day between two gaps shows as a point.
  const line = { connectNulls: false, strokeLinecap: 'round' } as const;
  // The round caps lengthen each dash by half the stroke width at both ends: at a width of 1.5 the
  // pattern shows as 4.5 drawn and 3.5 free.
  const dashed = { ...line, dot: false, activeDot: false, isAnimationActive: false, strokeDasharray: '3 5' } as const;
  return (
    <ResponsiveContainer width="100%" height="100%">
      <ComposedChart data={points} margin={{ top: 8, right: 8, bottom: 0, left: 0 }}>
        <defs>
          <AreaGradient id={gradient} color={accent} from={0.2} to={0.015} />
        </defs>
        <CartesianGrid vertical={false} stroke={theme.grid} strokeDasharray="3 3" />
        <XAxis
          dataKey="date"
          // Over more than a year a month and a day name no date.
          tickFormatter={points.length > 366 ? (day: string) => day.slice(0, 7) : formatDayLabel}
          {...TIME_AXIS_TICKS}
          minTickGap={42}
          tick={tick}
          tickLine={false}
          axisLine={{ stroke: theme.grid }}
        />
        <ValueAxis theme={theme} formatValue={(amount, step) => formatAxisCurrency(amount, currency, step)} />
        <Tooltip
          {...tooltipLayer}
          cursor={{ stroke: theme.axisTick, strokeDasharray: '3 3' }}
          content={<DailyTrendTooltip currency={currency} metric={metric} compareMetrics={compareMetrics} />}
        />
        {today && <ReferenceLine x={today} stroke={theme.axisTick} strokeDasharray="2 3" />}
        {markedDay && <ReferenceLine x={markedDay} stroke={accent} strokeDasharray="4 3" />}
        {compareMetrics && (
          <Line
            {...dashed}
            type="monotone"
            dataKey={otherMetric(metric)}
            stroke={theme.axisTick}
            strokeOpacity={0.7}
            strokeWidth={1.5}
          />
        )}
        {hasForecast && <Line {...dashed} {...forecast} type="linear" stroke={accent} strokeWidth={1.5} />}
        <Area
          // Areas usually lie under all lines.
          zIndex={DefaultZIndexes.line + 1}
          type="monotone"
          dataKey={metric}
          stroke={accent}
          strokeWidth={2}
          fill={`url(#${gradient})`}
          {...line}
          dot={loneDot}
          activeDot={{ r: 4 }}
          {...CHART_MOTION}
        />
        {peak && (
          <ReferenceDot {...peak} ifOverflow="visible" r={4} fill={theme.panelBg} stroke={accent} strokeWidth={2} />
        )}
      </ComposedChart>
    </ResponsiveContainer>
  );
});

/** The first of the dearest days. */
function peakOf(points: readonly DailyTrendPoint[], metric: Metric): { x: string; y: number } | undefined {
  // Stays undefined when no amount is above zero, and then no dot is drawn.
  let peak: { x: string; y: number } | undefined;
  for (const { date, [metric]: amount } of points) {
    // Starting from 0 rules out free days and credits, and the strict comparison keeps the
    // earliest of equal days: 1, 5, 2, 5 gives the second day. Days without an amount are skipped.
    if (amount !== null && amount > (peak?.y ?? 0)) peak = { x: date, y: amount };
  }
  return peak;
}
