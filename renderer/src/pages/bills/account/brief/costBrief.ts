import type { ABill, BillIncludes, Metric } from '#common/billRecords.ts';
import { costBriefBillingPlan } from '#common/estimates.ts';
import { EPSILON } from '#common/money.ts';
import { computeOverview } from '#common/overview/computeOverview.ts';
import { sum } from '#common/overview/overviewNumbers.ts';
import type { Overview, OverviewBill, OverviewPoint, OverviewRaw } from '#common/overview/overviewRecords.ts';
import { parsePeriod, type PeriodKey } from '#common/period.ts';
import { monthBucketOf, type RequestSegment } from '#common/segments.ts';
import { isVtagGroupBy, withVtagActivation } from '#common/virtualTags.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { i18n } from '#page/config/i18n.ts';

/** What the groups of a bill leave over of its total. */
export const UNASSIGNED_GROUP = '__unassigned__';

const TAG = 'tag::';

export interface CostBriefQuery {
  accountId: string;
  period: PeriodKey;
  groupBy: string;
  /** Empty: the account's own. */
  currency: string;
  metric: Metric;
  accountType?: string | undefined;
}

/** A brief's input before anything is read. */
function baseRaw({ accountId, period, groupBy, currency, accountType }: CostBriefQuery): OverviewRaw {
  const { key, kind, start, end } = parsePeriod(period);
  const { granularity, currBuckets, prevBuckets } = costBriefBillingPlan(period, accountType);
  return {
    accountId,
    period: key,
    kind,
    granularity,
    start,
    end,
    currency,
    groupBy,
    currBuckets,
    prevBuckets,
    points: [],
    split: null,
    resources: [],
    anomalies: null,
    yoy: null,
    fetchedAt: Date.now(),
  };
}

const invoiced = (points: readonly OverviewPoint[]) => points.map(point => ({ ...point, pay: point.inv }));

export function overviewFromRaw(raw: OverviewRaw, metric: Metric = 'payment'): Overview {
  if (metric === 'payment') return computeOverview(raw);
  const { points, split, bill } = raw;
  const overview = computeOverview({
    ...raw,
    points: invoiced(points),
    split: split && invoiced(split),
    ...(bill && {
      bill: { ...bill, pay: bill.inv, groups: invoiced(bill.groups), split: bill.split && invoiced(bill.split) },
    }),
  });
  return { ...overview, meta: { ...overview.meta, metric } };
}

export const initialCostBrief = (query: CostBriefQuery): Overview => overviewFromRaw(baseRaw(query), query.metric);

/** A bill's groups, and what they leave over. `product`: services are known by their codes. */
function billPoints({ groups, payment, invoice }: ABill, ts: string, groupBy: string, product: boolean) {
  const points = (groups ?? []).flatMap(({ groupKey, payment: paid, invoice: billed }): OverviewPoint[] => {
    const pay = paid?.curr?.total ?? 0;
    const inv = billed?.curr?.total ?? 0;
    if (pay === 0 && inv === 0) return [];
    const { key, desc, name = key } = groupKey;
    return [{ ts, service: (product && desc) || key, name, pay, inv }];
  });
  const total = payment?.curr?.total;
  if (total === undefined) return points;
  const pay = total - sum(points.map(point => point.pay));
  const inv = (invoice?.curr?.total ?? 0) - sum(points.map(point => point.inv));
  if (Math.abs(pay) >= EPSILON || Math.abs(inv) >= EPSILON) {
    points.push({ ts, service: UNASSIGNED_GROUP, name: i18n.t('bills:billOverview.unassignedCost'), pay, inv });
  }
  return points;
}

const asTotal = (points: readonly OverviewPoint[]) => points.map(point => ({ ...point, service: 'total', name: '' }));

/** Reads an account's bills of a period and of the one before, and computes the brief. */
export async function getCostBrief(
  query: CostBriefQuery,
  rbacAccessId?: string,
  signal?: AbortSignal,
): Promise<Overview> {
  const { accountId, period, groupBy, currency, metric, accountType } = query;
  const { dailySupported, currentSupported, granularity, requests } = costBriefBillingPlan(period, accountType);
  if (!currentSupported) return initialCostBrief(query);

  const mainGroup = dailySupported ? 'service' : 'total';
  const splitGroup = groupBy === 'service' || groupBy === 'total' ? null : groupBy;
  const ask = async (spans: readonly RequestSegment[], by: string): Promise<ABill[]> => {
    const answers = await Promise.all(
      spans.map(({ granularity, start, end }) => {
        const request = withVtagActivation({
          granularity,
          groupBy: by,
          timePeriod: { start, end },
          includes: { dimensions: [] },
          toCurrency: currency,
          skipRows: true,
        });
        return BillsService.listABills(accountId, request, rbacAccessId, signal);
      }),
    );
    return answers.flatMap(answer => requireQuerySuccess(answer).data?.dataPlane?.bills ?? []);
  };
  // The month's own bill holds what no single day does.
  const { kind, start, end } = parsePeriod(period);
  const whole: RequestSegment[] =
    kind === 'month' && granularity === 'daily' ? [{ granularity: 'monthly', start, end }] : [];
  const [main, split, monthBills, monthSplit] = await Promise.all([
    ask(requests, mainGroup),
    splitGroup ? ask(requests, splitGroup) : null,
    ask(whole, mainGroup),
    splitGroup ? ask(whole, splitGroup) : null,
  ]);

  const raw = baseRaw(query);
  const bucketOf = (timestamp: string) =>
    granularity === 'monthly' ? monthBucketOf(timestamp, raw.prevBuckets) : timestamp;
  const pointsOf = (bills: readonly ABill[], by: string, product: boolean) =>
    bills.flatMap(bill => billPoints(bill, bucketOf(bill.timestamp), by, product));
  const points = pointsOf(main, mainGroup, true);

  const monthBill = monthBills.find(({ payment }) => payment?.curr?.total !== undefined);
  let bill: OverviewBill | null = null;
  if (monthBill) {
    const groups = billPoints(monthBill, monthBill.timestamp, mainGroup, true);
    const [firstSplit] = monthSplit ?? [];
    bill = {
      pay: monthBill.payment.curr.total,
      inv: monthBill.invoice?.curr?.total ?? 0,
      groups,
      split:
        groupBy === 'total'
          ? asTotal(groups)
          : firstSplit
            ? billPoints(firstSplit, firstSplit.timestamp, groupBy, false)
            : null,
    };
  }
  return overviewFromRaw(
    {
      ...raw,
      currency: main[0]?.currency || currency,
      points,
      split: groupBy === 'total' ? asTotal(points) : split && pointsOf(split, groupBy, false),
      bill,
      noData: [...main, ...monthBills]
        .filter(({ timestamp }) => timestamp >= start.slice(0, timestamp.length))
        .every(({ noData }) => noData),
    },
    metric,
  );
}

/** Narrows a list of resources to those that carry one of a tag's values. */
export function briefResourceIncludes(groupBy: string, values: readonly string[]): BillIncludes {
  if (isVtagGroupBy(groupBy)) return { dimensions: [{ key: groupBy, values: [...values] }] };
  if (groupBy.startsWith(TAG)) {
    return { dimensions: [], tag: { key: groupBy.slice(TAG.length), values: [...values] } };
  }
  return { dimensions: [] };
}

/** A resource's id as a reader can take it in. */
export function shortResource(id: string): string {
  const local = id.startsWith('acs:') && id.includes('/') ? id.slice(id.indexOf('/') + 1) : id;
  return local.replace(/^functions\//, '').replace(/;.*$/s, '');
}
