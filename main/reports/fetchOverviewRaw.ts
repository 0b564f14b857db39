import { askEach } from '#common/askEach.ts';
import type { ABill, BillIncludes, TimePeriod } from '#common/billRecords.ts';
import { costBriefBillingPlan } from '#common/estimates.ts';
import { decideWindow } from '#common/overview/decideWindow.ts';
import { sum } from '#common/overview/overviewNumbers.ts';
import type { OverviewPoint, OverviewRaw, OverviewResourceRow } from '#common/overview/overviewRecords.ts';
import { isCompared, monthEnd, type Period, parsePeriod, previousOf } from '#common/period.ts';
import {
  bucketsOf,
  monthBucketOf,
  requestBuckets,
  type RequestBucket,
  type RequestSegment,
  segments,
} from '#common/segments.ts';
import { isVtagGroupBy, VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import { type QanRequest, readAnomalies, readBills, readRangeResources, readResources } from './engineReads.ts';

interface Options {
  /** Empty: by service. */
  groupBy: string;
  /** Empty: the account's own. */
  toCurrency: string;
}

const TAG = 'tag::';
const AT_ONCE = 6;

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
  const splitBy = byTotal || groupBy === 'service' ? '' : groupBy;

  const read = async (pieces: readonly RequestSegment[], by?: string): Promise<ABill[]> => {
    return (await Promise.all(pieces.map(piece => readBills(request, accountId, piece, toCurrency, by)))).flat();
  };
  const { requests, currBuckets, prevBuckets } = costBriefBillingPlan(period.key);
  const [bills, splitBills, anomalies, yearAgoBills] = await Promise.all([
    read(requests),
    splitBy ? read(requests, splitBy) : null,
    readAnomalies(request, accountId, { start: period.start.slice(0, 7), end: period.end.slice(0, 7) }, toCurrency),
    yearAgo && read(monthly ? segments(yearAgo.start, yearAgo.end) : [{ ...yearAgo, granularity }], 'total'),
  ]);

  const bucketOf = (timestamp: string) => (monthly ? monthBucketOf(timestamp, prevBuckets) : timestamp);
  const points = toBuckets(bills, true, bucketOf);
  const window = decideWindow(points, currBuckets, prevBuckets, period.kind);

  const daysOf = (buckets: readonly string[], within: TimePeriod) =>
    monthly
      ? buckets.flatMap(bucket =>
          bucketsOf(cut(bucket.slice(0, 7), within), 'daily').filter(day => bucketOf(day) === bucket),
        )
      : buckets;
  // What a month has so far is in its own record, too.
  const currJobs: RequestBucket[] =
    period.kind === 'month' ? [[period.key, 'monthly']] : requestBuckets(daysOf(window.curr, period));
  const prevJobs = requestBuckets(daysOf(window.prev, previousOf(period)));
  const resources: OverviewResourceRow[] = [];
  const jobs = [...currJobs.map(job => ['curr', job] as const), ...prevJobs.map(job => ['prev', job] as const)];
  await askEach(jobs, ([side, job]) => readResources(request, accountId, side, job, toCurrency, resources), {
    atOnce: AT_ONCE,
  });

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
    resources,
    ...(await briefResources(request, accountId, period, toCurrency, splitBy, splitBills ?? [], currJobs)),
    anomalies,
    yoy:
      yearAgo &&
      yearAgoBills &&
      yearOverYear(points, window.curr, toBuckets(yearAgoBills, true, bucketOf), yearAgo, period),
    fetchedAt: Date.now(),
  };
}

/** A month's days within a span. */
function cut(month: string, { start, end }: TimePeriod): TimePeriod {
  const [first, last] = [`${month}-01`, monthEnd(`${month}-01`)];
  return { start: first > start ? first : start, end: last < end ? last : end };
}

/** The same months a year earlier; the other periods have none. */
function yoyOf({ kind, start, end }: Period): TimePeriod | null {
  if (kind !== 'month' && kind !== 'quarter') return null;
  const yearBefore = (day: string) => String(Number(day.slice(0, 4)) - 1) + day.slice(4).replace('-02-29', '-02-28');
  return { start: yearBefore(start), end: yearBefore(end) };
}

/** `product`: services are known by their codes, so that resources find them. */
function toBuckets(
  bills: readonly ABill[],
  product: boolean,
  bucketOf: (timestamp: string) => string,
): OverviewPoint[] {
  return bills.flatMap(({ timestamp, groups }) =>
    (groups ?? []).flatMap(({ groupKey, payment, invoice }): OverviewPoint[] => {
      const pay = payment?.curr?.total ?? 0;
      const inv = invoice?.curr?.total ?? 0;
      if (pay === 0 && inv === 0) return [];
      const key = groupKey?.key ?? '';
      const desc = groupKey?.desc;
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
  const buckets = new Set(bucketsOf(yearAgo, granularity).slice(0, currBuckets.length));
  const known = yearAgoPoints.filter(({ ts }) => buckets.has(ts));
  if (known.length === 0 || new Set(known.map(({ ts }) => ts)).size < buckets.size) return null;
  const curr = new Set(currBuckets);
  return {
    curr: sum(points.filter(({ ts }) => curr.has(ts)).map(({ pay }) => pay)),
    prev: sum(known.map(({ pay }) => pay)),
  };
}

/** The dearest resources; by a tag, those that carry it. */
async function briefResources(
  request: QanRequest,
  accountId: string,
  period: Period,
  toCurrency: string,
  splitBy: string,
  splitBills: readonly ABill[],
  currJobs: readonly RequestBucket[],
): Promise<Pick<OverviewRaw, 'briefResources' | 'briefResourceCount'>> {
  const isVtag: boolean = isVtagGroupBy(splitBy);
  const scoped = isVtag || splitBy.startsWith(TAG);
  const values = scoped
    ? [...new Set(splitBills.flatMap(({ groups }) => (groups ?? []).map(({ groupKey }) => groupKey?.key)))].filter(
        value => value && !(isVtag && value === VTAG_UNASSIGNED_SENTINEL),
      )
    : [];
  if (scoped && values.length === 0) return { briefResources: [], briefResourceCount: 0 };

  const includes: Partial<BillIncludes> = !scoped
    ? {}
    : isVtag
      ? { dimensions: [{ key: splitBy, values }] }
      : { tag: { key: splitBy.slice(TAG.length), values } };
  try {
    const { start, end } = period;
    const { rows, count } = await readRangeResources(request, accountId, { start, end }, toCurrency, includes);
    return { briefResources: rows, briefResourceCount: count };
  } catch {
    if (!scoped) return {};
  }
  const rows: OverviewResourceRow[] = [];
  await askEach(currJobs, job => readResources(request, accountId, 'curr', job, toCurrency, rows, includes), {
    atOnce: AT_ONCE,
  });
  return { briefResources: rows };
}
