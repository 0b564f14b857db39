/*
 * Gathers the raw figures of a brief for one account and period in two rounds of parallel reads.
 * The first brings bills, their split, anomalies and the year before. Its points decide which
 * buckets are compared, and that window, with the tag values found in the split, sets what the
 * second round asks about resources. A failed read of bills or resources fails the whole fetch,
 * whereas anomalies come back as null.
 */
import type { ABill, BillIncludes, TimePeriod } from '#common/billRecords.ts';
import { costBriefBillingPlan } from '#common/estimates.ts';
import { decideWindow } from '#common/overview/decideWindow.ts';
import { sum } from '#common/overview/overviewNumbers.ts';
import type { OverviewPoint, OverviewRaw } from '#common/overview/overviewRecords.ts';
import { isCompared, monthEnd, type Period, parsePeriod, previousOf } from '#common/period.ts';
import { bucketsOf, monthBucketOf, type RequestSegment, segments } from '#common/segments.ts';
import { isVtagGroupBy, VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import { type QanRequest, readAnomalies, readBills, readRangeResources } from './engineReads.ts';

interface Options {
  /** Empty: by service. */
  groupBy: string;
  /** Empty: the account's own. */
  toCurrency: string;
}

const TAG = 'tag::';
/** So many of the dearest resources of either side tell what has changed. */
const COMPARED = 1000;
/**
 * The limit for resources narrowed to a tag; without a tag the brief gets the same list that is
 * used for comparing.
 */
const TOP = 5;

/** Reads all that a brief is computed from: the period, the one before and, for months and quarters, a year ago. */
export async function fetchOverviewRaw(
  request: QanRequest,
  accountId: string,
  periodKey: string,
  { groupBy, toCurrency }: Options,
): Promise<OverviewRaw> {
  const period = parsePeriod(periodKey);
  const { granularity } = period;
  const monthly = granularity === 'monthly';
  const yearAgo = isCompared(period) ? yoyOf(period) : null;
  const byTotal = groupBy === 'total';
  // Empty for total and service, because the main read is by service already and a second one
  // would bring nothing new.
  const splitBy = byTotal || groupBy === 'service' ? '' : groupBy;

  // Without `by`, `readBills` groups by service. `Promise.all` keeps the order of the pieces,
  // whichever answers first.
  const read = async (pieces: readonly RequestSegment[], by?: string): Promise<ABill[]> => {
    return (await Promise.all(pieces.map(piece => readBills(request, accountId, piece, toCurrency, by)))).flat();
  };
  const { requests, currBuckets, prevBuckets } = costBriefBillingPlan(period.key);
  // These reads don't depend on each other, so they run together. Anomalies are asked for in
  // months: `2026-04-01` to `2026-06-30` becomes `2026-04` to `2026-06`. A year ago needs no more
  // than totals.
  const [bills, splitBills, anomalies, yearAgoBills] = await Promise.all([
    read(requests),
    splitBy ? read(requests, splitBy) : null,
    readAnomalies(request, accountId, { start: period.start.slice(0, 7), end: period.end.slice(0, 7) }, toCurrency),
    yearAgo && read(monthly ? segments(yearAgo.start, yearAgo.end) : [{ ...yearAgo, granularity }], 'total'),
  ]);

  // Used for the points, the split and the year before alike, so that their buckets can be matched
  // by name.
  const bucketOf = (timestamp: string) => (monthly ? monthBucketOf(timestamp, prevBuckets) : timestamp);
  const points = toBuckets(bills, true, bucketOf);
  const window = decideWindow(points, currBuckets, prevBuckets, period.kind);

  const resourcesOf = (side: 'curr' | 'prev', timePeriod: TimePeriod, limit: number, includes = {}) =>
    readRangeResources(request, accountId, side, { timePeriod, includes, toCurrency, limit });
  const now = { start: period.start, end: period.end };
  const lastBefore = window.prev.at(-1);
  // Resources of the previous side are read up to the last bucket of the window, so that they
  // cover what is compared. A stamp of seven characters, such as `2026-03`, is a month and has to
  // become a day. With an empty window that side isn't read.
  const before = lastBefore && {
    start: previousOf(period).start,
    end: lastBefore.length === 7 ? monthEnd(lastBefore) : lastBefore,
  };
  const byTag = isVtagGroupBy(splitBy) || splitBy.startsWith(TAG);
  // Needs the split bills of the first round, which is why resources can't be read along with
  // them.
  const tagged = byTag ? withTag(splitBy, splitBills ?? []) : null;
  const none = { rows: [], count: 0 };
  const [current, previous, ofTag] = await Promise.all([
    resourcesOf('curr', now, COMPARED),
    before ? resourcesOf('prev', before, COMPARED) : none,
    tagged ? resourcesOf('curr', now, TOP, tagged) : none,
  ]);
  // A tag without any value leaves this list empty; it doesn't fall back to all resources.
  const dearest = byTag ? ofTag : current;

  // `split` is null by service, where `points` already say it. By total the same points are
  // relabelled without another read, so there may still be several for one bucket.
  return {
    accountId,
    period: period.key,
    kind: period.kind,
    granularity,
    start: period.start,
    end: period.end,
    currency: bills[0]?.currency || toCurrency,
    groupBy: byTotal ? 'total' : splitBy || 'service',
    currBuckets,
    prevBuckets,
    points,
    split: byTotal
      ? points.map(point => ({ ...point, service: 'total', name: '' }))
      : splitBills && toBuckets(splitBills, false, bucketOf),
    resources: [...current.rows, ...previous.rows],
    briefResources: dearest.rows,
    briefResourceCount: dearest.count,
    anomalies,
    yoy:
      yearAgo &&
      yearAgoBills &&
      yearOverYear(points, window.curr, toBuckets(yearAgoBills, true, bucketOf), yearAgo, period),
    fetchedAt: Date.now(),
  };
}

/** The same months a year earlier; the other periods have none. */
function yoyOf({ kind, start, end }: Period): TimePeriod | null {
  if (kind !== 'month' && kind !== 'quarter') return null;
  // Works on the text and so needs no time zone. A leap day has no counterpart: `2024-02-29`
  // becomes `2023-02-29` and then `2023-02-28`.
  const yearBefore = (day: string) => String(Number(day.slice(0, 4)) - 1) + day.slice(4).replace('-02-29', '-02-28');
  return { start: yearBefore(start), end: yearBefore(end) };
}

/** `product`: services are known by their codes, so that resources find them. */
function toBuckets(
  bills: readonly ABill[],
  product: boolean,
  bucketOf: (timestamp: string) => string,
): OverviewPoint[] {
  // Groups are not added up: two that fall into the same bucket and service stay two points, and
  // whoever reads them has to sum.
  return bills.flatMap(({ timestamp, groups }) =>
    (groups ?? []).flatMap(({ groupKey, payment, invoice }): OverviewPoint[] => {
      const pay = payment?.curr?.total ?? 0;
      const inv = invoice?.curr?.total ?? 0;
      // A bucket in which nothing cost anything leaves no point, and `yearOverYear` then counts it
      // as missing.
      if (pay === 0 && inv === 0) return [];
      const key = groupKey?.key ?? '';
      const desc = groupKey?.desc;
      // For key `Compute` and desc `ec2` the service is `ec2` with `product` and `Compute`
      // without; the name is `Compute` in both cases.
      return [{ ts: bucketOf(timestamp), service: (product && desc) || key, name: key, pay, inv }];
    }),
  );
}

/** Compares only with a year that is complete. */
function yearOverYear(
  points: readonly OverviewPoint[],
  currBuckets: readonly string[],
  yearAgoPoints: readonly OverviewPoint[],
  yearAgo: TimePeriod,
  { granularity }: Period,
): OverviewRaw['yoy'] {
  // Takes as many buckets from the start of last year's period as the current window has: with two
  // months of a quarter, its first two.
  const buckets = new Set(bucketsOf(yearAgo, granularity).slice(0, currBuckets.length));
  const known = yearAgoPoints.filter(({ ts }) => buckets.has(ts));
  // Counts distinct buckets, as one may hold many points, and gives up if any has none. The check
  // for zero is needed for an empty window, where 0 < 0 would let a comparison of nothing through.
  if (known.length === 0 || new Set(known.map(({ ts }) => ts)).size < buckets.size) return null;
  const curr = new Set(currBuckets);
  return {
    curr: sum(points.filter(({ ts }) => curr.has(ts)).map(({ pay }) => pay)),
    prev: sum(known.map(({ pay }) => pay)),
  };
}

/** Narrows resources to those that carry a value of a tag; null where none does. */
function withTag(groupBy: string, bills: readonly ABill[]): Partial<BillIncludes> | null {
  const keys = bills.flatMap(({ groups }) => (groups ?? []).map(({ groupKey }) => groupKey?.key ?? ''));
  const isVtag: boolean = isVtagGroupBy(groupBy);
  // The same value turns up in many bills, hence the set. Empty keys and the mark for unassigned
  // costs are no values to filter by.
  const values = [...new Set(keys)].filter(key => key && !(isVtag && key === VTAG_UNASSIGNED_SENTINEL));
  if (values.length === 0) return null;
  // A virtual tag is filtered as a dimension under its full name, a plain one as a tag without its
  // prefix: `tag::env` becomes `env`.
  return isVtag ? { dimensions: [{ key: groupBy, values }] } : { tag: { key: groupBy.slice(TAG.length), values } };
}
