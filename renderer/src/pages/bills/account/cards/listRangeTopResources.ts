import type { BillIncludes, Metric, ResourceBillSummary, TimePeriod } from '#common/billRecords.ts';
import type { ResourceSummaryAnswer } from '#page/api/accountBillCalls.ts';
import type { ApiEnvelope } from '#page/api/apiRequest.ts';
import { BillsService } from '#page/api/BillsService.ts';

interface RangeTopResourcesQuery {
  accountId: string;
  /** Months or days; both belong to the range. */
  start: string;
  end: string;
  currency: string;
  includes: BillIncludes;
  rbacAccessId?: string | undefined;
  /** Only names and amounts, and no count. */
  summaryOnly: boolean;
  sortBy?: Metric;
  /** What fills the previous amounts. */
  comparisonPeriod?: TimePeriod | undefined;
  signal?: AbortSignal | undefined;
}

export const TOP_RESOURCES = 5;

/** The dearest resources of a range, the dearest first. */
export async function listRangeTopResources({
  accountId,
  start,
  end,
  currency,
  includes,
  rbacAccessId,
  summaryOnly,
  sortBy = 'payment',
  comparisonPeriod,
  signal,
}: RangeTopResourcesQuery): Promise<ResourceBillSummary[]> {
  const request = {
    timePeriod: { start, end },
    includes,
    toCurrency: currency,
    limit: TOP_RESOURCES,
    summaryOnly,
    ...(summaryOnly && { skipTotal: true }),
    sortBy,
    ...(comparisonPeriod && { comparisonPeriod }),
  };
  const answer = await BillsService.listResourceBillRangeSummary(accountId, request, rbacAccessId, signal);
  // Who tells that the list is a short one has made it, also where nothing is in it.
  const summaries = summariesOf(answer) ?? (answer.data?.summaryOnly ? [] : undefined);
  if (!summaries) throw new Error(failureOf(answer));
  // Older engines don't know these wishes, and read and count everything.
  if (summaryOnly && !answer.data?.summaryOnly) {
    throw new Error('QAN does not support lightweight resource summaries. Please update QAN.');
  }
  if (summaryOnly && !answer.data?.totalOmitted) {
    throw new Error('QAN does not support resource TOP without counting. Please update QAN.');
  }
  return summaries;
}

const failureOf = ({ error }: ApiEnvelope) => error?.message || 'Resource summary request failed';

/** The rows of either summary call, without the details that a list of names and amounts doesn't show. */
export function summariesOf(answer: ApiEnvelope<ResourceSummaryAnswer>): ResourceBillSummary[] | undefined {
  if (answer.code !== 0) throw new Error(failureOf(answer));
  return answer.data?.summaries?.map(summary => ({ ...summary, chargeItems: [], dimList: [] }));
}
