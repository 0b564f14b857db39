import type { UtilMetric } from '#common/inventoryRecords.ts';
import { randomFrom } from '../sample/random.ts';

/** Lowest and highest P95 of a fleet's resources. */
export type Range = readonly [low: number, high: number];

/** A figure of one resource that lies in its fleet's range, always the same for the same resource. */
export function utilisation(resource: string, metric: string, [low, high]: Range, most = Infinity): UtilMetric {
  const random = randomFrom(`${resource} ${metric}`);
  const p95 = round(low + random() * (high - low));
  return {
    available: true,
    avg: round(p95 * (0.45 + random() * 0.35)),
    p95,
    max: Math.min(most, round(p95 * (1.05 + random() * 0.6))),
  };
}

const round = (value: number) => Math.round(value * 100) / 100;
