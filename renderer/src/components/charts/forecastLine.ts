/** The line of what is expected: it begins at the last posted day or month, so that no gap parts the two. */
export function forecastLine<Point>(
  points: readonly Point[],
  posted: (point: Point) => number | null,
  expected: (point: Point) => number | null,
) {
  const last = points.findLastIndex(point => posted(point) !== null);
  const first = points.findIndex(point => posted(point) === null && expected(point) !== null);
  const start = last >= 0 && first > last ? points[last] : undefined;
  return {
    dataKey: (point: Point) => expected(point) ?? (point === start ? posted(point) : null),
    // Nothing may be posted today, and nothing expected either.
    connectNulls: start !== undefined,
  };
}
