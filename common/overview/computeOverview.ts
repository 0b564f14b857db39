/*
 * Turns the raw points, resource rows and optional bill of one account into the finished brief.
 * The comparison window comes first, since it decides which buckets count and whether sums or
 * averages per bucket are compared; the resulting scale then applies to rows and resource items
 * alike. Service rows, sorted by size of change, feed the drivers and the points of attention,
 * while the table shows the split if there is one and those same services otherwise. Sums stay
 * unrounded until they are put into a row or the result, and the lists are sorted as copies
 * because several parts of the result read them.
 */
import { EPSILON } from '../money.ts';
import { decideWindow } from './decideWindow.ts';
import { comparedItems, type Scale, topResources } from './overviewItems.ts';
import { hash, pct, r2, sum } from './overviewNumbers.ts';
import type {
  ComparisonWindow,
  Overview,
  OverviewAttention,
  OverviewDriver,
  OverviewItem,
  OverviewOthers,
  OverviewPoint,
  OverviewRaw,
  OverviewRow,
} from './overviewRecords.ts';

/**
 * Rows beyond these are folded into one sum by othersOf; total_count still counts them.
 */
const TOP_SERVICES = 8;
const TOP_ITEMS = 5;
const DRIVERS = 3;
/** Of the whole change: what more would explain isn't worth a line. */
const DRIVER_COVERAGE = 0.8;
/**
 * Rises and falls have places of their own, so large rises can't crowd out the one fall.
 */
const RISES = 2;
const FALLS = 1;

/** How costs without a value of a virtual tag are called: by the engine, and by the page. */
const UNASSIGNED = new Set(['N/A', '__unassigned__']);

const largestFirst = (one: { delta: number }, other: { delta: number }) => Math.abs(other.delta) - Math.abs(one.delta);
const dearestFirst = (one: { curr: number }, other: { curr: number }) => other.curr - one.curr;

/**
 * The cost brief of one account. Host and page run it alike and must get the same numbers to the last digit: the order
 * of additions and of sorting is part of the result.
 */
export function computeOverview(raw: OverviewRaw): Overview {
  const { points, bill } = raw;
  // Everything below that compares the two sides uses these buckets; the series and prevWhole use
  // the raw ones.
  const window = decideWindow(points, raw.currBuckets, raw.prevBuckets, raw.kind);
  const inCurr = new Set(window.curr);
  const inPrev = new Set(window.prev);
  const currPoints = points.filter(({ ts }) => inCurr.has(ts));
  const prevPoints = points.filter(({ ts }) => inPrev.has(ts));
  // Counts the buckets that have points, not the length of the window: ten days with a gap of one
  // give 9, and averages divide by 9.
  const currN = new Set(currPoints.map(({ ts }) => ts)).size;
  const prevN = new Set(prevPoints.map(({ ts }) => ts)).size;
  const currSum = sum(currPoints.map(({ pay }) => pay));
  const prevSum = sum(prevPoints.map(({ pay }) => pay));

  const samePeriod = window.mode === 'same-period';
  // Averages make sides of different length comparable: 600 over 30 days and 310 over 31 become 20
  // and 10. The lower bound of 1 keeps an empty side at 0 instead of dividing by zero.
  const scale: Scale = samePeriod
    ? { curr: 1, prev: 1 }
    : { curr: 1 / Math.max(1, currN), prev: 1 / Math.max(1, prevN) };
  // Rows and shares are built on the bill only where sums are compared; averages need the points,
  // whose buckets can be counted. The current total further down takes the bill in both modes.
  const usedBill = samePeriod ? bill : undefined;
  // In the same scale as the rows' current amounts, or shares wouldn't be parts of it.
  const total = usedBill ? usedBill.pay : currSum * scale.curr;

  const rows = rowBuilder({ inCurr, inPrev, scale, total });
  const { serviceNames, counts } = resourceFacts(raw);
  // driversOf relies on this order: it stops at the first row that is too small. Equal changes go
  // by current cost.
  const services = rows(points, serviceNames, usedBill?.groups).toSorted(
    (one, other) => largestFirst(one, other) || dearestFirst(one, other),
  );
  // A bill without a split passes an empty list, which leaves the current side at 0 rather than
  // filling it from points that may not match the bill. Without a bill in use, undefined lets the
  // points count. The names of services don't apply to the values of a split, hence null.
  const table = (raw.split ? rows(raw.split, null, usedBill && (usedBill.split ?? [])) : services).toSorted(
    dearestFirst,
  );

  const items = comparedItems(raw.resources, scale);
  const { top, count } = topResources(raw, items);
  const groupBy = raw.groupBy || 'service';
  // Holds the buckets outside the window too, because the series shows both periods in full.
  const bucketTotals = totalsByBucket(points);

  // Deltas of the totals are null in the mode of averages, where perDeltaPct compares instead. An
  // item is new only if it cost exactly 0 before, and gone only if it costs exactly 0 now. Missing
  // anomalies, null, are reported as unavailable, which an empty list isn't; their times are cut
  // to the day and compared as text, both ends included.
  return {
    meta: {
      accountId: raw.accountId,
      period: raw.period,
      kind: raw.kind,
      granularity: raw.granularity,
      start: raw.start,
      end: raw.end,
      currency: raw.currency,
      metric: 'payment',
      groupBy,
      partial: window.partial,
      mode: window.mode,
      billBasis: Boolean(bill),
      ...(raw.noData && { noData: true }),
      currSpan: spanOf(window.curr),
      prevSpan: spanOf(window.prev),
      currBuckets: currN,
      prevBuckets: prevN,
      version: hash(
        JSON.stringify([
          raw.period,
          raw.currency,
          raw.groupBy,
          points.length,
          r2(currSum),
          r2(prevSum),
          raw.resources.length,
        ]),
      ),
      fetchedAt: raw.fetchedAt,
    },
    series: seriesOf(raw, bucketTotals),
    totals: {
      curr: r2(bill ? bill.pay : currSum),
      prev: r2(prevSum),
      currPer: currN ? r2(currSum / currN) : null,
      prevPer: prevN ? r2(prevSum / prevN) : null,
      perDeltaPct: currN && prevN ? pct(currSum / currN, prevSum / prevN) : null,
      delta: samePeriod ? r2(currSum - prevSum) : null,
      deltaPct: samePeriod ? pct(currSum, prevSum) : null,
      prevWhole: r2(wholeOf(raw.prevBuckets, points)),
      estimate: null,
      ...extremesOf(window, bucketTotals),
      yoy: raw.yoy && { curr: r2(raw.yoy.curr), prev: r2(raw.yoy.prev), deltaPct: pct(raw.yoy.curr, raw.yoy.prev) },
    },
    services: { total_count: table.length, items: table.slice(0, TOP_SERVICES), others: othersOf(table) },
    topResources: top,
    topResourcesScope: raw.briefResources ? raw.groupBy : 'all',
    ...(raw.briefResources && { briefResourceCount: raw.briefResourceCount ?? count }),
    ...(groupBy.startsWith('vtag::') && {
      vtagAssignedTotal: r2(
        sum(table.filter(({ service }) => !UNASSIGNED.has(service)).map(({ currTotal }) => currTotal)),
      ),
    }),
    drivers: driversOf(services, items),
    attention: attentionOf(services, items, total),
    newItems: topItems(
      items.filter(({ curr, prev }) => prev === 0 && curr >= EPSILON),
      dearestFirst,
    ),
    goneItems: topItems(
      items.filter(({ curr, prev }) => curr === 0 && prev >= EPSILON),
      (one, other) => other.prev - one.prev,
    ),
    counts,
    anomalies: {
      available: raw.anomalies !== null,
      items: (raw.anomalies ?? [])
        .filter(({ ts }) => ts.slice(0, 10) >= raw.start && ts.slice(0, 10) <= raw.end)
        .toSorted((one, other) => Math.abs(other.excess) - Math.abs(one.excess))
        .slice(0, TOP_ITEMS),
    },
  };
}

/** The last row of a service says what it is called. */
function resourceFacts({ resources }: OverviewRaw) {
  const serviceNames = new Map<string, string>();
  // Sets, because a resource can have several rows on one side and must count once.
  const ids = { curr: new Set<string>(), prev: new Set<string>() };
  for (const { service, serviceName, side, resourceId } of resources) {
    serviceNames.set(service, serviceName);
    ids[side].add(resourceId);
  }
  return { serviceNames, counts: { currResources: ids.curr.size, prevResources: ids.prev.size } };
}

/**
 * Sorts a copy: the same items are read again for other lists.
 */
const topItems = (items: readonly OverviewItem[], compare: (one: OverviewItem, other: OverviewItem) => number) =>
  items.toSorted(compare).slice(0, TOP_ITEMS);

/**
 * Takes the keys as they are ordered, without sorting; a single key is both start and end.
 */
const spanOf = (keys: readonly string[]): [string, string] | null =>
  keys.length ? [keys[0]!, keys[keys.length - 1]!] : null;

/**
 * The full earlier period, whatever the window: with ten days compared at 10 each, prev is 100 but
 * the whole of May is 310.
 */
function wholeOf(buckets: readonly string[], points: readonly OverviewPoint[]): number {
  const wanted = new Set(buckets);
  return sum(points.filter(({ ts }) => wanted.has(ts)).map(({ pay }) => pay));
}

/** `total`: what a share is a share of. */
interface RowContext {
  inCurr: ReadonlySet<string>;
  inPrev: ReadonlySet<string>;
  /**
   * Applied to finished sums, not to single points, so that no rounding error builds up from
   * scaled parts.
   */
  scale: Scale;
  total: number;
}

/**
 * Builds the rows of one split. `names`: names of services that the points don't have. `billGroups`: the groups of the
 * period's own bill; where they are given, even as an empty list, the current side is made of them and not of the
 * points.
 */
const rowBuilder =
  ({ inCurr, inPrev, scale, total }: RowContext) =>
  (
    points: readonly OverviewPoint[],
    names: ReadonlyMap<string, string> | null,
    billGroups?: readonly OverviewPoint[] | null,
  ): OverviewRow[] => {
    const entries = new Map<string, { name: string; curr: number; prev: number }>();
    // The first point or group of a service creates its entry and settles its name: the given
    // names first, then its own, then the key. An empty name falls through as a missing one does.
    const entryOf = ({ service, name }: OverviewPoint) => {
      let entry = entries.get(service);
      if (!entry) entries.set(service, (entry = { name: names?.get(service) || name || service, curr: 0, prev: 0 }));
      return entry;
    };
    for (const point of points) {
      const entry = entryOf(point);
      // A bucket in neither window adds nothing, though its service now has an entry of zeros,
      // which the filter at the end removes.
      if (inCurr.has(point.ts)) {
        // Current points are passed over here rather than tested for the previous side. An empty
        // list is truthy, so it also switches them off.
        if (!billGroups) entry.curr += point.pay;
      } else if (inPrev.has(point.ts)) entry.prev += point.pay;
    }
    // Services that only the bill knows get their entry here, with 0 for the previous side.
    for (const group of billGroups ?? []) entryOf(group).curr += group.pay;

    // The delta is taken before rounding, so it can differ by a cent from the two amounts shown:
    // 0.014 and 0.006 both show 0.01, yet the delta is 0.01. Rows that round to zero on both sides
    // are dropped; credits stay, since sizes are compared.
    return Array.from(entries, ([service, sums]) => {
      const curr = sums.curr * scale.curr;
      const prev = sums.prev * scale.prev;
      return {
        service,
        name: sums.name,
        currTotal: r2(sums.curr),
        prevTotal: r2(sums.prev),
        curr: r2(curr),
        prev: r2(prev),
        delta: r2(curr - prev),
        deltaPct: pct(curr, prev),
        share: total === 0 ? null : (curr / total) * 100,
      };
    }).filter(({ curr, prev }) => Math.abs(curr) >= EPSILON || Math.abs(prev) >= EPSILON);
  };

/**
 * Null when all rows fit in the table. With 11 rows the last 3 are added up, from their rounded
 * amounts, so that the figures match the rows they replace.
 */
function othersOf(table: readonly OverviewRow[]): OverviewOthers | null {
  const rest = table.slice(TOP_SERVICES);
  if (rest.length === 0) return null;
  const of = (key: 'curr' | 'prev' | 'currTotal' | 'prevTotal') => r2(sum(rest.map(row => row[key])));
  return {
    count: rest.length,
    curr: of('curr'),
    prev: of('prev'),
    currTotal: of('currTotal'),
    prevTotal: of('prevTotal'),
  };
}

function totalsByBucket(points: readonly OverviewPoint[]): Map<string, number> {
  const totals = new Map<string, number>();
  for (const { ts, pay } of points) totals.set(ts, (totals.get(ts) ?? 0) + pay);
  return totals;
}

/**
 * Pairs the periods by position, not by date. Against 31 days in May, June's 30 leave a last pair
 * without a current key. A bucket without points gives null, which keeps a gap apart from a cost
 * of 0.
 */
function seriesOf({ currBuckets, prevBuckets }: OverviewRaw, totals: ReadonlyMap<string, number>) {
  const amount = (ts: string | null) => (ts !== null && totals.has(ts) ? r2(totals.get(ts)) : null);
  return Array.from({ length: Math.max(currBuckets.length, prevBuckets.length) }, (_, index) => {
    const currTs = currBuckets[index] ?? null;
    const prevTs = prevBuckets[index] ?? null;
    return { currTs, prevTs, curr: amount(currTs), prev: amount(prevTs) };
  });
}

function extremesOf({ curr }: ComparisonWindow, totals: ReadonlyMap<string, number>) {
  // Buckets without points are left out, or a day without data would be the low. If none is left,
  // peak and low are null.
  const known = curr.filter(ts => totals.has(ts)).map(ts => ({ ts, v: r2(totals.get(ts)) }));
  // The earlier of two equal ones wins.
  const best = (better: (v: number, than: number) => boolean) =>
    known.reduce<(typeof known)[number] | null>(
      (found, each) => (found && !better(each.v, found.v) ? found : each),
      null,
    );
  return { peak: best((v, than) => v > than), low: best((v, than) => v < than) };
}

/** The groups that account for most of the change. */
function driversOf(services: readonly OverviewRow[], items: readonly OverviewItem[]): OverviewDriver[] {
  // Adds sizes, so a rise of 50 and a fall of 50 make a change of 100 rather than cancel out.
  const change = sum(services.map(({ delta }) => Math.abs(delta)));
  const drivers: OverviewDriver[] = [];
  let covered = 0;
  for (const row of services) {
    // Checked before a row is added: with changes of 50, 30 and 20, two rows reach 80 % and the
    // third is left out.
    if (drivers.length === DRIVERS || (change !== 0 && covered / change >= DRIVER_COVERAGE)) break;
    // The rows come sorted by size of change, so none after this one can be larger.
    if (Math.abs(row.delta) < EPSILON) break;
    covered += Math.abs(row.delta);
    const changed = items.filter(item => item.service === row.service && Math.abs(item.delta) >= EPSILON);
    drivers.push({ ...row, items: topItems(changed, largestFirst) });
  }
  return drivers;
}

function attentionOf(
  services: readonly OverviewRow[],
  items: readonly OverviewItem[],
  total: number,
): OverviewAttention[] {
  // One percent of the total, but at least a cent: with a total of 300, a change below 3 is passed
  // over. The size is used because credits can make the total negative.
  const floor = Math.max(0.01, Math.abs(total) * 0.01);
  const significant = services.filter(({ delta }) => Math.abs(delta) >= floor);
  const rises = significant.filter(({ delta }) => delta > 0).toSorted(largestFirst);
  const falls = significant.filter(({ delta }) => delta < 0).toSorted(largestFirst);
  return [...rises.slice(0, RISES), ...falls.slice(0, FALLS)].map(row => {
    const own = items.filter(({ service }) => service === row.service);
    // The product is positive only for equal signs, so a row that rose lists what rose, and
    // unchanged items drop out.
    const sameWay = ({ delta }: { delta: number }) => delta * row.delta > 0;
    return {
      ...row,
      items: topItems(own.filter(sameWay), largestFirst),
      topResource: resourcesOf(own).filter(sameWay).toSorted(largestFirst)[0] ?? null,
    };
  });
}

function resourcesOf(items: readonly OverviewItem[]): NonNullable<OverviewAttention['topResource']>[] {
  // Items of one resource are added before they are compared: +8 and -3 make a rise of 5. A group
  // holds at least one item, so the first can supply the name.
  const resources = Map.groupBy(items, ({ resourceId }) => resourceId);
  return Array.from(resources, ([resourceId, own]) => {
    const of = (key: 'curr' | 'prev' | 'delta') => r2(sum(own.map(item => item[key])));
    return { resourceId, resource: own[0]!.resource, curr: of('curr'), prev: of('prev'), delta: of('delta') };
  });
}
