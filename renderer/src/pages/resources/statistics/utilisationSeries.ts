import type { UtilPoint } from '#common/inventoryRecords.ts';

/** Percent: whatever uses less is larger than it needs to be. */
export const OVER = 20;
const MEMORY_HIGH = 80;

/** Puts each point into the one series that says the most about it. */
export function seriesOf(points: readonly UtilPoint[]) {
  const memoryHigh = points.filter(({ mem }) => mem >= MEMORY_HIGH);
  const rest = points.filter(({ mem }) => mem < MEMORY_HIGH);
  return { memoryHigh, cpuLow: rest.filter(({ cpu }) => cpu < OVER), normal: rest.filter(({ cpu }) => cpu >= OVER) };
}
