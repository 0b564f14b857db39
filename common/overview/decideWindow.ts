import { isWholeMonths } from '../period.ts';
import type { ComparisonWindow, OverviewPoint, OverviewRaw } from './overviewRecords.ts';

/** Periods that are compared with as many days right before them, whatever months these lie in. */
export const EQUAL_SPANS = new Set(['range', 'last']);

type Compared = Pick<OverviewRaw, 'kind' | 'start' | 'end' | 'currBuckets' | 'prevBuckets'> & {
  points: readonly Pick<OverviewPoint, 'ts'>[];
};

/**
 * Which buckets of a period and of the one before can be compared, and how. `now`: the day on which the points were
 * read. A month that isn't over is compared with the same days of the month before, which then are a bucket of their own,
 * named by the last of them; never with the whole of it.
 */
export function decideWindow(
  { points, currBuckets, prevBuckets, kind, start, end }: Compared,
  now: string,
): ComparisonWindow {
  const known = new Set(points.map(({ ts }) => ts));
  const last = currBuckets.findLastIndex(ts => known.has(ts));
  const isRunning = currBuckets[last] === now.slice(0, 7) && end >= now && isWholeMonths(start, end);
  const partial = last >= 0 && (last < currBuckets.length - 1 || isRunning);
  const curr = currBuckets.slice(0, last + 1);
  const aligned = partial ? prevBuckets.slice(0, last + 1) : [...prevBuckets];
  const isEqual = aligned.length === curr.length || (!partial && last >= 0 && EQUAL_SPANS.has(kind));
  const isSame = !isRunning || aligned[last]?.length === now.length;
  const comparable = aligned.length > 0 && isEqual && isSame && aligned.every(ts => known.has(ts));
  return comparable
    ? { partial, mode: 'same-period', curr, prev: aligned }
    : { partial, mode: isSame ? 'per-bucket' : 'whole-previous', curr, prev: prevBuckets.filter(ts => known.has(ts)) };
}
