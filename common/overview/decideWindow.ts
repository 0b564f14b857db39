import type { ComparisonWindow, OverviewPoint } from './overviewRecords.ts';

/** Periods that are compared with as many days right before them, whatever months these lie in. */
const EQUAL_SPANS = new Set(['range', 'last']);

/** Which buckets of a period and of the one before can be compared, and how. */
export function decideWindow(
  points: readonly OverviewPoint[],
  currBuckets: readonly string[],
  prevBuckets: readonly string[],
  kind: string,
): ComparisonWindow {
  const known = new Set(points.map(({ ts }) => ts));
  const last = currBuckets.findLastIndex(ts => known.has(ts));
  const partial = last >= 0 && last < currBuckets.length - 1;
  const curr = currBuckets.slice(0, last + 1);
  const aligned = partial ? prevBuckets.slice(0, last + 1) : [...prevBuckets];
  const isEqual = aligned.length === curr.length || (!partial && last >= 0 && EQUAL_SPANS.has(kind));
  const comparable = aligned.length > 0 && isEqual && aligned.every(ts => known.has(ts));
  return comparable
    ? { partial, mode: 'same-period', curr, prev: aligned }
    : { partial, mode: 'per-bucket', curr, prev: prevBuckets.filter(ts => known.has(ts)) };
}
