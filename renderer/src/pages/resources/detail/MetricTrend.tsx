import type { MetricSeries } from '#common/inventoryRecords.ts';
import { useMetricSeries } from '#page/api/useInventory.ts';
import { useUtcToday } from '#page/components/useToday.ts';
import { MetricLineChart } from './MetricLineChart.tsx';
import { mergedLine, parallelLines, type TrendLines, trendRange } from './trendPoints.ts';
import { TrendEmpty, TrendFailed, TrendLoading } from './trendStates.tsx';

interface TrendSource {
  accountId: string;
  mrn: string;
  metricId: string;
  /** Days; the last week unless given. */
  range?: { start: string; end: string } | undefined;
}

interface TrendLook {
  name: string;
  title?: string | undefined;
  /** In place of the answer's. */
  unit?: string | undefined;
  /** Where the answer names none. */
  usualUnit?: string | undefined;
  /** How many of the engine's units make one of `unit`. */
  perUnit?: number | undefined;
}

interface MetricTrendProps extends Omit<TrendLook, 'name' | 'perUnit'> {
  source: TrendSource;
  linesOf: (set: MetricSeries | null) => TrendLines;
}

/** One metric of a resource, read while it is on the screen. */
function MetricTrend({ source, linesOf, title, unit, usualUnit }: MetricTrendProps) {
  const lastWeek = trendRange(useUtcToday());
  const { accountId, mrn, metricId, range = lastWeek } = source;
  const { data, loading, cause, refresh } = useMetricSeries(accountId, { mrn, id: metricId, timePeriod: range });
  if (loading) return <TrendLoading />;
  if (cause && !data) return <TrendFailed title={title} onRetry={refresh} />;
  const { timestamps, series } = linesOf(data);
  if (timestamps.length === 0) return <TrendEmpty title={title} />;
  return (
    <MetricLineChart xAxisData={timestamps} series={series} unit={(unit ?? data?.unit) || usualUnit} title={title} />
  );
}

/** Shown as one line. */
export function MergedTrend({ name, title, unit, ...source }: TrendSource & TrendLook) {
  return <MetricTrend source={source} linesOf={set => mergedLine(set, name)} title={title} unit={unit} />;
}

export type ParallelTrendProps = TrendSource & TrendLook;

/** Shown with a line for each series that the engine has. */
export function ParallelTrend({ name, title, unit, usualUnit, perUnit, ...source }: ParallelTrendProps) {
  return (
    <MetricTrend
      source={source}
      linesOf={set =>
        parallelLines(set, index => ((set?.metricsList?.length ?? 0) > 1 ? `${name} ${index + 1}` : name), perUnit)
      }
      title={title}
      unit={unit}
      usualUnit={usualUnit}
    />
  );
}
