const UNITS = [
  [1e9, 'B'],
  [1e6, 'M'],
  [1e3, 'K'],
] as const;

/** "12.3K": short enough for an axis. */
export function formatAxisNumber(value: number): string {
  const [size, unit] = UNITS.find(([least]) => Math.abs(value) >= least) ?? [1, ''];
  const number = value / size;
  return `${Number.isInteger(number) ? number : number.toFixed(1)}${unit}`;
}
