import { TriangleAlert } from 'lucide-react';
import { memo, type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Area, CartesianGrid, ComposedChart, Line, ReferenceLine, ResponsiveContainer, Tooltip, XAxis } from 'recharts';
import type { DotItemDotProps } from 'recharts';
import type { Metric } from '#common/billRecords.ts';
import { formatAxisCurrency } from '#page/components/charts/axisTexts.ts';
import { AXIS_TICK_FONT_SIZE, CHART_MOTION, TIME_AXIS_TICKS } from '#page/components/charts/chartTheme.ts';
import { loneDot } from '#page/components/charts/loneDot.tsx';
import { tooltipLayer } from '#page/components/charts/tooltipLayer.ts';
import { ValueAxis } from '#page/components/charts/ValueAxis.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { cn } from '#page/components/classNames.ts';
import { isMonthFirst, md } from '#page/components/period/usePeriodLabel.ts';
import type { ChargeType } from '../days/anomalyRange.ts';
import { withoutThresholds } from '../days/anomalySummary.ts';
import type { AnomalyExtData } from '../days/buildAnomalyExtData.ts';
import { amountDomain, amountTicks, type AnomalyChartPoint, anomalyPoints, dayTicks } from './anomalyPoints.ts';
import { AnomalyTooltip } from './AnomalyTooltip.tsx';
import { CHART_BAND_COLOR, COMPANION_COLORS, IGNORED_COLOR, MAIN_COLORS, THRESHOLD_COLOR } from './chartColors.ts';

interface AnomalyChartProps {
  title: string;
  data: AnomalyExtData;
  chargeType: ChargeType;
  /** Whose amount is the main line. */
  billType: Metric;
  currency: string;
  /** What the thresholds are in; where it isn't known they are taken for amounts of `currency`. */
  ownCurrency?: string | undefined;
  /** Leaves out what a brief has no room for. */
  compact?: boolean;
  headerClassName?: string;
}

/** What each day cost against what was expected of it. */
export const AnomalyChart = memo(function AnomalyChart({
  title,
  data: given,
  chargeType,
  billType,
  currency,
  ownCurrency = currency,
  compact = false,
  headerClassName,
}: AnomalyChartProps) {
  const data = useMemo(
    () => (ownCurrency === currency ? given : { ...given, summary: withoutThresholds(given.summary) }),
    [given, ownCurrency, currency],
  );
  const { t } = useTranslation('bills');
  const points = useMemo(() => anomalyPoints(data, chargeType, billType), [data, chargeType, billType]);
  return (
    <div
      className={cn(
        'flex flex-col overflow-hidden rounded-card border border-border bg-card',
        compact ? 'h-[285px]' : 'h-[350px]',
      )}
    >
      {compact ? (
        <CompactHeader title={title} points={points} className={headerClassName} />
      ) : (
        <FullHeader title={title} className={headerClassName} />
      )}
      <div className="min-h-0 flex-1">
        {points.length > 0 ? (
          <Plot {...{ points, data, chargeType, billType, currency, compact }} />
        ) : (
          <div className="flex h-full items-center justify-center px-6 text-center text-muted-foreground">
            {t('anomaly.noData')}
          </div>
        )}
      </div>
    </div>
  );
});

function FullHeader({ title, className }: { title: string; className?: string | undefined }) {
  const { t } = useTranslation('bills');
  return (
    <div
      className={cn(
        'grid grid-cols-[minmax(0,1fr)_minmax(0,auto)_minmax(max-content,1fr)] items-center gap-3 px-4 pt-3 pb-1',
        className,
      )}
    >
      <span />
      <h3 title={title} className="max-w-80 truncate text-title font-semibold">
        {title}
      </h3>
      <ul className="flex items-center justify-end gap-3 text-caption whitespace-nowrap text-muted-foreground">
        <li className="flex items-center gap-1.5">
          <TriangleAlert aria-hidden className="size-3.5 text-warning" />
          {t('anomaly.legendAnomaly')}
        </li>
        <li className="flex items-center gap-1.5">
          <span aria-hidden className="size-2 rounded-full border-2" style={{ borderColor: IGNORED_COLOR }} />
          {t('anomaly.legendIgnored')}
        </li>
      </ul>
    </div>
  );
}

interface CompactHeaderProps {
  title: string;
  points: readonly AnomalyChartPoint[];
  className?: string | undefined;
}

function CompactHeader({ title, points, className }: CompactHeaderProps) {
  const { t } = useTranslation('bills');
  const flagged = points.filter(({ isAnomaly }) => isAnomaly).length;
  return (
    <div className={cn('flex h-10 shrink-0 items-center justify-between gap-3 border-b border-rule px-4', className)}>
      <h3 title={title} className="truncate text-title font-semibold">
        {title}
      </h3>
      {flagged > 0 && (
        <span className="tnum shrink-0 text-caption font-medium text-warning">
          {`⚠ ${flagged} ${t('anomaly.legendAnomaly')}`}
        </span>
      )}
    </div>
  );
}

interface PlotProps extends Omit<AnomalyChartProps, 'title' | 'ownCurrency' | 'compact' | 'headerClassName'> {
  points: AnomalyChartPoint[];
  compact: boolean;
}

function Plot({ points, data: { summary }, chargeType, billType, currency, compact }: PlotProps) {
  const theme = useChartTheme();
  const { language } = useTranslation().i18n;
  const dayText = (day: string) => (isMonthFirst(language) ? day.slice(5).replace('-', '/') : md(day, language));
  const ticks = useMemo(() => dayTicks(points), [points]);
  const domain = useMemo(() => amountDomain(points, chargeType, summary), [points, chargeType, summary]);
  const amounts = useMemo(() => amountTicks(domain), [domain]);
  const companion = billType === 'payment' ? 'invoice' : 'payment';
  const threshold =
    chargeType === 'onDemand'
      ? { name: 'Min', amount: summary.onDemand.algoParams.minThreshold }
      : { name: 'Max', amount: summary.subscription.algoParams.max };
  const tick = { fontSize: AXIS_TICK_FONT_SIZE, fill: theme.axisTick };
  const line = { type: 'monotone', connectNulls: false, ...CHART_MOTION } as const;
  const bound = {
    ...line,
    stroke: CHART_BAND_COLOR,
    strokeOpacity: 0.5,
    strokeWidth: 1,
    dot: loneDot,
    activeDot: false,
  } as const;
  return (
    <ResponsiveContainer width="100%" height="100%">
      <ComposedChart data={points} margin={{ top: 12, right: 16, bottom: 4, left: 4 }}>
        <CartesianGrid vertical={false} syncWithTicks stroke={theme.grid} strokeDasharray="3 3" />
        <XAxis
          dataKey="time"
          {...TIME_AXIS_TICKS}
          ticks={ticks}
          tickFormatter={dayText}
          padding={{ left: 12, right: 12 }}
          tick={tick}
          tickLine={false}
          axisLine={{ stroke: theme.grid }}
        />
        <ValueAxis
          theme={theme}
          domain={domain}
          allowDataOverflow
          ticks={amounts}
          interval={0}
          formatValue={(amount, step) => formatAxisCurrency(amount, currency, step)}
        />
        <Tooltip
          {...tooltipLayer}
          cursor={{ fill: theme.cursorFill, stroke: theme.grid }}
          content={<AnomalyTooltip currency={currency} billType={billType} compact={compact} />}
        />
        <Area
          {...line}
          dataKey="band"
          stroke="none"
          fill={CHART_BAND_COLOR}
          fillOpacity={0.3}
          // A single day would get one even without any.
          dot={() => null}
          activeDot={false}
        />
        <Line {...bound} dataKey="lower" />
        <Line {...bound} dataKey="upper" />
        {!compact && (
          <Line
            {...line}
            dataKey={companion}
            stroke={COMPANION_COLORS[companion]}
            strokeWidth={1.75}
            strokeDasharray="1 5"
            strokeLinecap="round"
            dot={false}
            activeDot={false}
          />
        )}
        {!compact && threshold.amount > 0 && (
          <ReferenceLine
            y={threshold.amount}
            stroke={THRESHOLD_COLOR}
            strokeDasharray="4 4"
            label={{ value: threshold.name, position: 'insideBottomRight', fontSize: 10, fill: theme.axisTick }}
          />
        )}
        <Line
          {...line}
          dataKey="value"
          stroke={MAIN_COLORS[billType]}
          strokeWidth={2}
          dot={dayMark}
          activeDot={{ r: 3.5 }}
        />
      </ComposedChart>
    </ResponsiveContainer>
  );
}

/** A sign on each flagged day, a ring on each that raised no alert, and nothing on the others that the line shows. */
function dayMark(dot: DotItemDotProps): ReactNode {
  const { cx, cy } = dot;
  const payload = dot.payload as AnomalyChartPoint | undefined;
  if (!payload || payload.value === null || cx === undefined || cy === undefined) return null;
  if (payload.isAnomaly) {
    return <TriangleAlert key={payload.time} x={cx - 7} y={cy - 21} width={14} height={14} className="text-warning" />;
  }
  if (!payload.ignored) return loneDot(dot);
  return (
    <circle key={payload.time} cx={cx} cy={cy} r={4} fill="rgb(var(--card))" stroke={IGNORED_COLOR} strokeWidth={2} />
  );
}
