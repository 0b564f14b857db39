import { queryOptions } from '@tanstack/react-query';
import type { BillIncludes, DimensionFilter, UsageBucket } from '#common/billRecords.ts';
import type { UsageRequest } from '#common/billRequests.ts';
import type { PeriodKey } from '#common/period.ts';
import { segments } from '#common/segments.ts';
import { withVtagActivation } from '#common/virtualTags.ts';
import { listUsagePeriods } from '#page/api/billSpans.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useRead } from '#page/api/useRead.ts';
import { toUsageChartRows, type UsageChartRow } from '#page/billParts/charts/toUsageChartRows.ts';

export interface UsageSummaryModel {
  periods: { timestamp: string; rows: UsageChartRow[] }[];
}

interface UsageSummaryQuery {
  accountId: string;
  /** First and last month or day. */
  start: PeriodKey;
  end: PeriodKey;
  groupBy: string;
  currency: string;
  includes: BillIncludes;
  rbacAccessId?: string | undefined;
  enabled?: boolean;
}

/** What each charge item of each group cost over a span. */
export function useUsageSummary({ enabled = true, ...asked }: UsageSummaryQuery) {
  const spans = segments(asked.start, asked.end);
  const { data, loading, error, refresh } = useRead(
    usageSummaryOptions(asked, spans),
    enabled && asked.accountId !== '' && spans.length > 0,
  );
  return { data, loading, error, refresh };
}

function usageSummaryOptions(
  { accountId, start, end, groupBy, currency, includes, rbacAccessId }: UsageSummaryQuery,
  spans: ReturnType<typeof segments>,
) {
  const request: UsageRequest = {
    groupBy,
    chargeType: '',
    includes: normalized(groupBy, includes),
    toCurrency: currency,
    hasLimit: false,
    skipDetail: true,
  };
  return queryOptions({
    queryKey: [
      // The segments, because a month and its days are the same question.
      ...qk.bills.usageSummary(accountId, spans, groupBy, currency, request.includes, rbacAccessId),
      'view-v1',
    ],
    queryFn: async ({ signal }): Promise<UsageSummaryModel> => ({
      periods: await listUsagePeriods(accountId, request, { start, end }, toPeriod, rbacAccessId, signal),
    }),
    staleTime: 30_000,
    gcTime: 60_000,
  });
}

const toPeriod = ({ timestamp, byGroup }: UsageBucket) => ({ timestamp, rows: toUsageChartRows(byGroup ?? []) });

/** The same filters in another order are the same question. */
function normalized(groupBy: string, asked: BillIncludes): BillIncludes {
  const { dimensions, tag } = withVtagActivation({ groupBy, includes: asked }).includes;
  const sorted = dimensions.map(sortValues);
  const text = ({ key, values }: DimensionFilter) => JSON.stringify([key, values]);
  sorted.sort((one, other) => text(one).localeCompare(text(other)));
  return tag ? { dimensions: sorted, tag: sortValues(tag) } : { dimensions: sorted };
}

const sortValues = ({ key, values }: DimensionFilter): DimensionFilter => ({ key, values: values.toSorted() });
