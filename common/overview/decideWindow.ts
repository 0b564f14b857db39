import type { ABill } from '../billRecords.ts';
import { lastPostedDay } from '../estimates.ts';
import { monthStart, type Period, sameDayBefore } from '../period.ts';
import type { RequestSegment } from '../segments.ts';
import type { ComparisonWindow, OverviewPoint } from './overviewRecords.ts';

/** Periods that are compared with as many days right before them, whatever months these lie in. */
export const EQUAL_SPANS = new Set(['range', 'last']);

/**
 * In a period by months that still runs, the open month counts by its days: up to which day the time before stands
 * beside it.
 */
export async function comparedUpTo(
  period: Period,
  now: string,
  readDays: (days: RequestSegment) => Promise<readonly ABill[]>,
): Promise<string | undefined> {
  const { kind, start, end, granularity } = period;
  if (granularity === 'daily' || EQUAL_SPANS.has(kind) || now < start || now > end) return undefined;
  const posted = lastPostedDay(await readDays({ granularity: 'daily', start: monthStart(now), end: now }), now);
  return posted && sameDayBefore(period, posted);
}

/** Which buckets of a period and of the one before can be compared, and how. */
export function decideWindow(
  points: readonly OverviewPoint[],
  currBuckets: readonly string[],
  prevBuckets: readonly string[],
  kind: string,
): ComparisonWindow {
  const known = new Set(points.map(({ ts }) => ts));
  const last = currBuckets.findLastIndex(ts => known.has(ts));
  // Beside an open month stand the first days of one, whose other days follow as a bucket of their own.
  const isOpen = last >= 0 && last < prevBuckets.length - 1 && prevBuckets[last]!.length > currBuckets[last]!.length;
  const partial = isOpen || (last >= 0 && last < currBuckets.length - 1);
  const curr = currBuckets.slice(0, last + 1);
  const aligned = partial ? prevBuckets.slice(0, last + 1) : [...prevBuckets];
  const isEqual = aligned.length === curr.length || (!partial && last >= 0 && EQUAL_SPANS.has(kind));
  const comparable = aligned.length > 0 && isEqual && aligned.every(ts => known.has(ts));
  return comparable
    ? { partial, mode: 'same-period', curr, prev: aligned }
    : { partial, mode: 'per-bucket', curr, prev: prevBuckets.filter(ts => known.has(ts)) };
}
