/** From ordinary to the month's dearest day. */
export type HeatLevel = 0 | 1 | 2 | 3;

/**
 * How dear each day is among the others. Costs differ by magnitudes, so levels 0 to 2 are equal parts of the
 * logarithmic range; level 3 is the dearest day alone. Days without a cost have no level.
 */
export function heatLevels(amounts: Iterable<readonly [date: string, amount: number]>): Map<string, HeatLevel> {
  const sizes = [...amounts]
    .filter(([, amount]) => Number.isFinite(amount) && amount > 0)
    .map(([date, amount]) => [date, Math.log(amount)] as const);
  const low = sizes.reduce((least, [, size]) => Math.min(least, size), Infinity);
  const span = sizes.reduce((most, [, size]) => Math.max(most, size), -Infinity) - low;
  return new Map(
    // Divided first: the dearest day's share is exactly 1 then.
    sizes.map(([date, size]) => [date, span > 0 ? (Math.floor(3 * ((size - low) / span)) as HeatLevel) : 0]),
  );
}
