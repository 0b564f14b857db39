import type { ABill, TimePeriod } from '../billRecords.ts';
import { expectsMore, isOpenMonth, lastPostedDay, supportsDailyCostData } from '../estimates.ts';
import { addDays, isWholeMonths, monthEnd } from '../period.ts';
import type { RequestSegment } from '../segments.ts';
import type { ComparisonWindow, OverviewPoint, OverviewRaw } from './overviewRecords.ts';

/** Periods that are compared with as many days right before them, whatever months these lie in. */
export const EQUAL_SPANS = new Set(['range', 'last']);

/** Whether somebody has entered a payment for a month that will get more bills. */
export const isEntered = (bills: readonly ABill[], billed: string | undefined, now: string): boolean =>
  bills.some(({ timestamp, payment }) => payment?.curr?.overridden && isOpenMonth(timestamp.slice(0, 7), billed, now));

/**
 * To which day a period is known. `billed`: to which it could be. Months or days at its end of which there is no bill are
 * still to be entered, uploaded or synced again, not free.
 */
export function knownTo(
  bills: readonly Pick<ABill, 'timestamp' | 'noData'>[],
  billed: string | undefined,
): string | undefined {
  const missing = bills[bills.findLastIndex(({ noData }) => !noData) + 1];
  const known = missing && addDays(`${missing.timestamp}-01`.slice(0, 10), -1);
  return billed && known && known < billed ? known : billed;
}

/**
 * The last day with a bill, where none came for the rest of its month though the engine expects more, as after a sync has
 * stopped. Of a month that is over only its days tell that, which `readDays` asks for.
 */
export async function stoppedOn(
  bills: readonly ABill[],
  { start, end }: TimePeriod,
  now: string,
  readDays: (days: RequestSegment) => Promise<readonly ABill[]>,
): Promise<string | undefined> {
  const last = bills.findLast(({ noData }) => !noData);
  if (!last || !isWholeMonths(start, end) || !expectsMore(last) || !supportsDailyCostData(last.type)) return undefined;
  const month = last.timestamp;
  if (month.length > 7 || month < start.slice(0, 7) || month >= now.slice(0, 7)) return undefined;
  const days = { start: `${month}-01`, end: monthEnd(month) };
  const day = lastPostedDay(await readDays({ granularity: 'daily', ...days }), now);
  return day && day < days.end ? day : undefined;
}

/**
 * The bills of a period since `start` and of the time before it, as they can be compared: without a month that is known in part,
 * and with days for the month that `upTo` divides: the day that the time before had reached when it was as old as an open period is.
 */
export async function comparedBills(
  { start, upTo }: { start: string; upTo: string | undefined },
  known: readonly ABill[],
  readDays: (days: RequestSegment) => Promise<readonly ABill[]>,
): Promise<readonly ABill[]> {
  const bills = withoutBegun(known, start);
  const month = upTo?.slice(0, 7);
  const place = bills.findIndex(({ timestamp }) => timestamp === month);
  if (!upTo || place < 0 || upTo === monthEnd(upTo)) return bills;
  const days = await readDays({ granularity: 'daily', start: `${month}-01`, end: monthEnd(upTo) });
  return bills.toSpliced(place, 1, ...days);
}

/** The buckets of those bills that came to nothing. */
export const freeBuckets = (
  bills: readonly Pick<ABill, 'timestamp' | 'noData'>[],
  points: readonly Pick<OverviewPoint, 'ts'>[],
  bucketOf: (timestamp: string) => string,
): string[] => {
  const known = new Set(points.map(({ ts }) => ts));
  const billed = bills.filter(({ noData }) => !noData).map(({ timestamp }) => bucketOf(timestamp));
  return billed.filter(ts => !known.has(ts));
};

/**
 * Bills without a month of the time before a period in which the account's bills begin: its last days would pass for all that it
 * cost. `start`: the period's first day.
 */
export const withoutBegun = (bills: readonly ABill[], start: string): readonly ABill[] =>
  bills.filter(({ timestamp, billedSince }) => !billedSince || timestamp >= start.slice(0, 7));

/** What a period's bills, with those of the time before it, lack. `firstBucket`: the first of that time. */
export function gapsOf(
  bills: readonly Pick<ABill, 'timestamp' | 'noData' | 'billedSince'>[],
  { start }: Pick<OverviewRaw, 'start'>,
  firstBucket: string | undefined,
  bucketOf: (timestamp: string) => string,
): Pick<OverviewRaw, 'isPreviousCut' | 'begun' | 'noData'> {
  const posted = bills.filter(({ noData }) => !noData);
  return {
    isPreviousCut: !posted.some(({ timestamp }) => bucketOf(timestamp) === firstBucket),
    begun: bills.find(({ billedSince }) => billedSince)?.timestamp,
    noData: !posted.some(({ timestamp }) => timestamp >= start.slice(0, timestamp.length)),
  };
}

type Compared = Pick<
  OverviewRaw,
  'kind' | 'start' | 'end' | 'currBuckets' | 'prevBuckets' | 'free' | 'billed' | 'entered'
> & {
  points: readonly Pick<OverviewPoint, 'ts'>[];
};

/**
 * Which buckets of a period and of the one before can be compared, and how. `now`: the day on which the points were
 * read. A month that will get more bills is compared with the same days of the month before, which then are a bucket of
 * their own, named by the last of them; never with the whole of it, as little as today is with the whole of yesterday.
 * Days that cost nothing are billed, too.
 */
export function decideWindow(
  { points, currBuckets, prevBuckets, free = [], kind, start, end, billed = '', entered }: Compared,
  now: string,
): ComparisonWindow {
  const known = new Set(points.map(({ ts }) => ts));
  const hasCosts = currBuckets.some(ts => known.has(ts));
  const last = hasCosts ? currBuckets.findLastIndex(ts => known.has(ts) || ts <= billed) : -1;
  const isOpen = hasCosts && isWholeMonths(start, end) && isOpenMonth(currBuckets[last]!, billed, now);
  const isToday = hasCosts && kind === 'day' && start >= now;
  const partial = last >= 0 && (last < currBuckets.length - 1 || isOpen || isToday);
  const curr = currBuckets.slice(0, last + 1);
  const aligned = partial ? prevBuckets.slice(0, last + 1) : [...prevBuckets];
  const isEqual = aligned.length === curr.length || (!partial && last >= 0 && EQUAL_SPANS.has(kind));
  const isSame = !isToday && !(entered && partial) && (!isOpen || aligned[last]?.length === now.length);
  const isBilled = (ts: string) => known.has(ts) || free.includes(ts);
  const isKnown = aligned.some(ts => known.has(ts)) && aligned.every(isBilled);
  // A month without a bill between others would make a quarter cheaper than the one before.
  const isWhole = curr.every(ts => ts.length > 7 || isBilled(ts));
  const comparable = isEqual && isSame && isKnown && isWhole;
  if (comparable) return { partial, mode: 'same-period', curr, prev: aligned };
  const prev = prevBuckets.some(ts => known.has(ts)) ? prevBuckets.filter(isBilled) : [];
  return { partial, mode: isSame ? 'per-bucket' : 'whole-previous', curr, prev };
}
