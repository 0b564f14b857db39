import { addDays } from '#common/period.ts';
import { formatAxisNumber } from '#page/components/charts/axisTexts.ts';
import type { MetricSeries } from '#common/inventoryRecords.ts';

/** The week up to a day. */
export const trendRange = (end: string) => ({ start: addDays(end, -7), end });

export interface LineSeries {
  name: string;
  /** One value for each timestamp. */
  data: readonly (number | null | undefined)[];
}

export interface TrendLines {
  timestamps: readonly string[];
  series: readonly LineSeries[];
}

const valuesByTime = (list: NonNullable<MetricSeries['metricsList']>) =>
  new Map(
    list.flatMap(series =>
      (series.timestamps ?? []).map((timestamp, index) => [timestamp, series.values?.[index]] as const),
    ),
  );

/** All series as one line, in the order of time; where two know the same moment the later one holds. */
export function mergedLine(set: MetricSeries | null, name: string): TrendLines {
  const values = valuesByTime(set?.metricsList ?? []);
  const timestamps = [...values.keys()].sort();
  return { timestamps, series: [{ name, data: timestamps.map(timestamp => values.get(timestamp)) }] };
}

/** Each series as a line of its own, all over the same times. The engine's values are divided by `perUnit`. */
export function parallelLines(set: MetricSeries | null, nameOf: (index: number) => string, perUnit = 1): TrendLines {
  const lines = (set?.metricsList ?? []).map(series => valuesByTime([series]));
  const timestamps = [...new Set(lines.flatMap(values => [...values.keys()]))].sort();
  return {
    timestamps,
    series: lines.map((values, index) => ({
      name: nameOf(index),
      data: timestamps.map(timestamp => {
        const value = values.get(timestamp);
        return value && value / perUnit;
      }),
    })),
  };
}

/** "03-07 09:05"; a day alone stays as it is. */
export const timeLabel = (timestamp: string) =>
  timestamp.length < 16 ? timestamp : timestamp.slice(5, 16).replace('T', ' ');

/** "1.5k", for an axis whose labels are a `step` apart. */
export const compactNum = (value: number, step: number): string => formatAxisNumber(value, step, 'kMG');
