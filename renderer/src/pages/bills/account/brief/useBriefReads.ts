import { toBriefUsageModel } from '#common/aggregateUsage.ts';
import type { ABill, Granularity, TimePeriod } from '#common/billRecords.ts';
import { backendRangeEstimate, type costBriefBillingPlan, forecastDateRange, isEstimated } from '#common/estimates.ts';
import { EPSILON } from '#common/money.ts';
import type { Overview } from '#common/overview/overviewRecords.ts';
import { parsePeriod } from '#common/period.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { listUsageSpan } from '#page/api/billSpans.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useRead } from '#page/api/useRead.ts';
import { useToday } from '#page/components/useToday.ts';
import { i18n } from '#page/config/i18n.ts';
import { loadScopedResources } from './briefResources.ts';
import { resourceGroupValues, type UsageBucketRows } from './briefUsage.ts';

type BillingPlan = ReturnType<typeof costBriefBillingPlan>;

const NO_BILLS: readonly ABill[] = [];
const NO_BUCKETS: readonly UsageBucketRows[] = [];

/** What a period will have cost, as the engine expects it: the page never extrapolates. */
export function useForecast(
  { meta }: Overview,
  accountType: string | undefined,
  plan: BillingPlan,
  posted: readonly ABill[],
) {
  const { rbacAccessId } = useGrant();
  const { accountId, groupBy, currency, metric } = meta;
  const { start, end, kind } = parsePeriod(meta.period);
  const now = useToday();
  const isCurrentMonth = kind === 'month' && now <= end && now >= start;
  const range = forecastDateRange(start, end, now);
  const hasDays = plan.dailySupported && range !== null;

  const read = async (granularity: Granularity, timePeriod: TimePeriod, failed: string, signal: AbortSignal) => {
    const request = {
      granularity,
      groupBy,
      timePeriod,
      includes: { dimensions: [] },
      toCurrency: currency,
      skipRows: true,
    };
    const answer = await BillsService.listABills(accountId, request, rbacAccessId, signal);
    if (answer.code) throw new Error(failed);
    return answer.data?.dataPlane?.bills ?? [];
  };
  const inputs = [accountId, start, end, groupBy, currency, rbacAccessId ?? ''];
  const monthly = useRead(
    {
      queryKey: ['bills', 'briefMonthlyEST', ...inputs],
      queryFn: ({ signal }) => {
        const months = { start: start.slice(0, 7), end: end.slice(0, 7) };
        return read('monthly', months, 'Failed to load bill estimate', signal);
      },
      staleTime: 30_000,
      gcTime: 0,
    },
    accountId !== '' && isEstimated(accountType) && end >= now,
  );
  const daily = useRead(
    {
      queryKey: ['bills', 'alibabaDailyEST', ...inputs],
      queryFn: ({ signal }) => read('daily', range!, 'Failed to load daily estimate', signal),
      staleTime: 30_000,
      gcTime: 0,
    },
    accountId !== '' && hasDays,
  );

  const months = monthly.data ?? NO_BILLS;
  const estimated = (hasDays && daily.data) || NO_BILLS;
  const postedDays = new Set(posted.filter(({ noData }) => !noData).map(({ timestamp }) => timestamp.slice(0, 10)));
  const days = estimated.filter(
    ({ timestamp, noData, payment, invoice }) =>
      noData &&
      timestamp >= start &&
      timestamp <= end &&
      ((payment?.est?.total ?? 0) > 0 || (invoice?.est?.total ?? 0) > 0) &&
      !postedDays.has(timestamp.slice(0, 10)),
  );
  const amount = isEstimated(accountType)
    ? backendRangeEstimate(months, [...posted, ...estimated], metric, start, end, now)
    : null;
  const undated = amount
    ? amount.subscription -
      months.reduce((sum, bill) => sum + (bill[metric]?.curr?.subscription ?? 0), 0) -
      days.reduce((sum, bill) => sum + (bill[metric]?.est?.subscription ?? 0), 0)
    : 0;
  return {
    /** Expected days, as the charts draw them. */
    days,
    amount,
    total: amount?.total ?? null,
    /** Stands in the place of the peak, even without an amount. */
    isShown: amount !== null || (plan.dailySupported && isCurrentMonth),
    /** Subscriptions that will be due on a day that nobody knows. */
    undated: undated < EPSILON ? 0 : undated,
    hasDays,
    failed: daily.error !== null || monthly.error !== null,
    retry: () => Promise.all([daily, monthly].filter(read => read.error !== null).map(read => read.refresh())),
  };
}

/** What was used and by which resources, from the period's start up to today. */
export function useBriefUsage(
  { meta }: Overview,
  accountType: string | undefined,
  hasResourceBill: boolean | undefined,
  plan: BillingPlan,
) {
  const { rbacAccessId } = useGrant();
  const { accountId, groupBy, currency, metric } = meta;
  const { start } = parsePeriod(meta.period);
  const end = plan.usageEnd;
  const asked = plan.currentSupported && accountId !== '' && start <= end;
  const usage = useRead(
    {
      queryKey: [
        'brief-usage-v2',
        accountId,
        start,
        end,
        groupBy,
        currency,
        i18n.language,
        rbacAccessId ?? '',
        'brief-dual-amounts-v3',
      ],
      queryFn: async ({ signal }) => {
        const includes = { dimensions: [] };
        const request = { groupBy, chargeType: '', includes, toCurrency: currency, hasLimit: false, brief: true };
        const answer = await listUsageSpan(accountId, request, start, end, rbacAccessId, undefined, signal);
        return toBriefUsageModel(answer).data.usageList;
      },
      staleTime: 60_000,
      gcTime: 30_000,
      retry: 1,
    },
    asked,
  );
  const buckets = usage.data ?? NO_BUCKETS;
  const isVtag: boolean = isVtagGroupBy(groupBy);
  const byTag = isVtag || groupBy.startsWith('tag::');
  const groupValues = resourceGroupValues(buckets, groupBy);
  const scope = { accountId, start, end, currency, groupBy, groupValues, rbacAccessId, metric };
  const resources = useRead(
    {
      queryKey: [
        'brief-scoped-resources',
        accountId,
        start,
        end,
        groupBy,
        groupValues,
        currency,
        rbacAccessId ?? '',
        accountType,
        'provider-lightweight-v3',
        metric,
      ],
      queryFn: ({ signal }) => loadScopedResources({ ...scope, signal }, accountType),
      staleTime: 60_000,
      gcTime: 0,
    },
    asked && (hasResourceBill !== false || isVtag) && (!byTag || groupValues.length > 0),
  );
  return { usage, buckets, resources, scope, byTag };
}
