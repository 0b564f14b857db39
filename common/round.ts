/** Halves go up: 1.005 gives 1.01, and -0.125 gives -0.12. */
export function round(value: number, digits = 2): number {
  const scale = 10 ** digits;
  return Math.round((value + Number.EPSILON) * scale) / scale;
}
