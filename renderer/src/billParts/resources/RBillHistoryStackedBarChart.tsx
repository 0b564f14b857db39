/*
 * Draws a resource's cost per period as stacked bars, one series for each charge item, with
 * estimates as whiskers above them. The metrics and the history are first merged into points,
 * which the bars, the highlighted band, the whiskers and the tooltip all read. Series and values
 * are tied together by position alone, so their order has to agree throughout. Without points an
 * empty message takes the chart's place.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Bar, BarChart, CartesianGrid, ReferenceArea, ResponsiveContainer, Tooltip, XAxis } from 'recharts';
import type { Granularity, RBill, TimePeriod } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import type { ResourceChartSeries } from '#page/api/accountBillCalls.ts';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import { AXIS_TICK_FONT_SIZE, CHART_MOTION, TIME_AXIS_TICKS } from '#page/components/charts/chartTheme.ts';
import { formatAxisCurrency } from '#page/components/charts/axisTexts.ts';
import { SeriesLegend } from '#page/components/charts/SeriesLegend.tsx';
import { StackPart } from '#page/components/charts/StackPart.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { ValueAxis } from '#page/components/charts/ValueAxis.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { EstimationWhiskers } from './EstimationWhiskers.tsx';
import { EST_COLOR, formatAxisLabel, historyPoints, isEstimation } from './historySeries.ts';
import { HistoryTooltip } from './HistoryTooltip.tsx';

interface RBillHistoryStackedBarChartProps {
  metrics: readonly ResourceChartSeries[];
  currency: string;
  granularity: Granularity;
  /** Gives the estimates where the metrics hold none. */
  history?: readonly RBill[];
  /** Periods that stand out. */
  highlight?: TimePeriod | undefined;
}

/**
 * One shared array, because a fresh default on each render would make the memoized points be
 * computed anew every time.
 */
const NO_HISTORY: readonly RBill[] = [];

/** A resource's bill from month to month or day to day, by charge item. */
export function RBillHistoryStackedBarChart({
  metrics,
  currency,
  granularity,
  history = NO_HISTORY,
  highlight,
}: RBillHistoryStackedBarChartProps) {
  const { t } = useTranslation('bills');
  const theme = useChartTheme();
  const { colors, grid, axisTick, cursorFill } = theme;
  const points = useMemo(() => historyPoints(metrics, history, granularity), [metrics, history, granularity]);
  // Stands below the hooks, so that their number doesn't change when the first points arrive.
  if (!points.length) return <ChartEmpty message={t('charts.noDailyData')} />;

  // Estimates are taken out before the index is given, as they are drawn as whiskers and not as
  // bars. The index then picks the colour, starting over when the colours run out, and is also the
  // place in each point's values that the bars and the tooltip read.
  const series = metrics
    .filter(metric => !isEstimation(metric))
    .map(({ groupName }, index) => ({ name: groupName, color: colors[index % colors.length]! }));
  // Uses the same threshold as the whiskers, so legend and marks appear together. It also keeps
  // EstimationWhiskers from being rendered with nothing to mark, where its maximum would be
  // -Infinity.
  const hasEstimate = points.some(({ estimation }) => estimation > EPSILON);
  // Cuts a period to its day or month, so that texts of different length compare alike; year-first
  // dates sort as text in order of time.
  const cut = (period: string) => period.slice(0, granularity === 'daily' ? 10 : 7);
  // Both ends are included. By month, a highlight from 2026-11-20 to 2026-12-05 covers the whole
  // of 2026-11 and 2026-12. The band's edges are taken from the points found, since the axis knows
  // no other periods than theirs; if none match, no band is drawn.
  const band = highlight
    ? points.filter(({ ts }) => cut(ts) >= cut(highlight.start) && cut(ts) <= cut(highlight.end))
    : [];
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: axisTick };
  // The sign offset stacks credits downwards from zero instead of taking them off the bar above.
  // The bars are keyed by index, so two charge items of the same name don't clash.
  return (
    <div className="flex h-full min-h-0 flex-col gap-2">
      <div className="min-h-0 flex-1">
        <ResponsiveContainer width="100%" height="100%">
          <BarChart data={points} margin={{ top: 8, right: 8, bottom: 0, left: 0 }} stackOffset="sign">
            <CartesianGrid vertical={false} stroke={grid} strokeDasharray="3 3" />
            {band.length > 0 && (
              <ReferenceArea
                x1={band[0]!.ts}
                x2={band.at(-1)!.ts}
                ifOverflow="extendDomain"
                fill="rgb(var(--brand))"
                fillOpacity={0.1}
              />
            )}
            <XAxis
              dataKey="ts"
              {...TIME_AXIS_TICKS}
              {...(granularity === 'daily' && { angle: -35, textAnchor: 'end', height: 40 })}
              tick={tick}
              tickLine={false}
              axisLine={{ stroke: grid }}
              tickFormatter={(period: string) => formatAxisLabel(period, granularity)}
            />
            <ValueAxis theme={theme} formatValue={(amount, step) => formatAxisCurrency(amount, currency, step)} />
            <Tooltip
              {...tooltipLayer}
              cursor={{ fill: cursorFill, stroke: 'none' }}
              content={<HistoryTooltip series={series} currency={currency} />}
            />
            {series.map(({ name, color }, index) => (
              <Bar
                key={index}
                dataKey={`values.${index}`}
                name={name}
                fill={color}
                stackId="period"
                shape={StackPart}
                radius={index === series.length - 1 ? [3, 3, 0, 0] : 0}
                maxBarSize={granularity === 'daily' ? 28 : 48}
                {...CHART_MOTION}
              />
            ))}
            {hasEstimate && <EstimationWhiskers points={points} />}
          </BarChart>
        </ResponsiveContainer>
      </div>
      <SeriesLegend series={series} className="max-h-10">
        {hasEstimate && (
          <li className="flex items-center gap-1.5">
            <span aria-hidden className="h-0.5 w-3" style={{ background: EST_COLOR }} />
            {t('overview.estInvoice')}
          </li>
        )}
      </SeriesLegend>
    </div>
  );
}
