import type { MetricSeries, UtilMetric } from '#common/inventoryRecords.ts';
import { round } from '#common/round.ts';
import { addDays, listDays } from '../days.ts';
import { randomFrom } from '../sample/random.ts';

/** A figure that is `avg` on average and never above `max`. */
export const figure = (avg: number, max: number, sum?: number): UtilMetric => ({
  available: true,
  avg: round(avg),
  p95: round(avg + (max - avg) * 0.7),
  max: round(max),
  ...(sum !== undefined && { sum: Math.round(sum) }),
});

/** A figure with a P95 somewhere between two values. */
export function figureWithin([low, high]: readonly [number, number], random: () => number, most = 100): UtilMetric {
  const p95 = low + random() * (high - low);
  const max = Math.min(most, p95 * (1.08 + random() * 0.2));
  return figure((p95 - max * 0.7) / 0.3, max);
}

export const noFigure: UtilMetric = { available: false, avg: 0, max: 0 };

const hours = 3;

/** The course behind a figure: busy in the afternoon, quiet at night, and as high as its peak once. */
export function seriesOf(
  name: string,
  { available, avg, max = avg }: UtilMetric,
  unit: string,
  { start, end, today }: { start: string; end: string; today: string },
): MetricSeries {
  if (!available || start > today) return { unit, metricsList: [] };
  const days = listDays(addDays(start, 0), end < today ? end : today);
  const timestamps = days.flatMap(day =>
    Array.from({ length: 24 / hours }, (_, index) => `${day}T${String(index * hours).padStart(2, '0')}:00:00Z`),
  );
  const random = randomFrom(`${name} ${start}`);
  const peak = Math.floor(random() * timestamps.length);
  const known = timestamps.filter(timestamp => Date.parse(timestamp) <= Date.now());
  const values = known.map((_timestamp, index) => {
    if (index === peak) return max;
    const rhythm = Math.sin(((index * hours - 9) / 24) * 2 * Math.PI);
    const spread = Math.min(avg, max - avg) * 0.6;
    return round(avg + spread * (rhythm * 0.7 + (random() - 0.5) * 0.6));
  });
  return { unit, metricsList: [{ timestamps: known, values }] };
}
