import { aggregateUsageGroups } from '#common/aggregateUsage.ts';
import type { ABill, List, PBill, UBill, UsageBucket } from '#common/billRecords.ts';
import type { AiUsageRequest, BillRequest, PBillRequest, RequestFrame } from '#common/billRequests.ts';
import type { UBillRequest, UsageRequest } from '#common/billRequests.ts';
import { mergePBills, mergeUBills, mergeABills } from '#common/mergeBills.ts';
import { segments } from '#common/segments.ts';
import type { UsageAnswer, UsageServiceBucket } from './accountBillCalls.ts';
import type { ApiEnvelope } from './apiRequest.ts';
import { BillsService } from './BillsService.ts';
import { queryClient } from './queryClient.ts';
import { qk } from './queryKeys.ts';

/**
 * How the records of a span come: one for each day, one for each month, or as the engine gives them, which is days for
 * the partial months at its ends.
 */
export type SpanDisplay = 'daily' | 'monthly';

/** A partial month's days as its one record. */
type Fold<Bill> = (days: Bill[], month: string) => Bill;

function framesOf(start: string, end: string, display?: SpanDisplay): RequestFrame[] {
  if (display === 'daily') return [{ granularity: 'daily', timePeriod: { start, end } }];
  return segments(start, end).map(({ granularity, ...timePeriod }) => ({ granularity, timePeriod }));
}

function folded<Bill>(bills: List<Bill> | undefined, { granularity, timePeriod }: RequestFrame, fold?: Fold<Bill>) {
  if (!fold || granularity !== 'daily' || !bills?.length) return bills ?? [];
  return [fold(bills, timePeriod.start.slice(0, 7))];
}

/** All requests of a span at once, their records in order of time. */
async function listSpan<Bill>(
  frames: readonly RequestFrame[],
  ask: (frame: RequestFrame) => Promise<List<Bill> | undefined>,
  fold?: Fold<Bill>,
): Promise<Bill[]> {
  const lists = await Promise.all(frames.map(async frame => folded(await ask(frame), frame, fold)));
  return lists.flat();
}

export function listABillsSpan(
  accountId: string,
  req: BillRequest,
  start: string,
  end: string,
  rbacAccessId?: string,
  display?: SpanDisplay,
  signal?: AbortSignal,
): Promise<ABill[]> {
  return listSpan(
    framesOf(start, end, display),
    async frame =>
      (await BillsService.listABills(accountId, { ...req, ...frame }, rbacAccessId, signal)).data?.dataPlane?.bills,
    display === 'monthly' ? (days, month) => mergeABills(days, month, 'monthly') : undefined,
  );
}

/** The first request's answer with the usage of the whole span. */
export async function listUsageSpan(
  accountId: string,
  req: UsageRequest,
  start: string,
  end: string,
  rbacAccessId?: string,
  display?: SpanDisplay,
  signal?: AbortSignal,
): Promise<ApiEnvelope<UsageAnswer>> {
  const frames = framesOf(start, end, display);
  const answers = await Promise.all(
    frames.map(frame => BillsService.listUsageV2(accountId, { ...req, ...frame }, rbacAccessId, signal)),
  );
  const [first] = answers;
  if (first && display === 'daily') return first;
  const fold: Fold<UsageBucket> = (days, timestamp) => ({
    granularity: 'monthly',
    timestamp,
    byGroup: aggregateUsageGroups(days),
  });
  const usageList = answers.flatMap((answer, index) =>
    folded(answer.data?.usageList, frames[index]!, display === 'monthly' ? fold : undefined),
  );
  return { ...first, data: { ...first?.data, usageList } };
}

/** What was used of an account's services in a span. */
export interface ServiceRecords {
  records: readonly UsageServiceBucket[];
  /** The days or months for which nothing is posted yet: what was used in them isn't known. */
  unposted: ReadonlySet<string>;
}

export async function listUsageV1Span(
  accountId: string,
  req: Partial<UsageRequest>,
  start: string,
  end: string,
  display: SpanDisplay,
  rbacAccessId?: string,
): Promise<ServiceRecords> {
  const [records, unposted] = await Promise.all([
    listSpan(
      framesOf(start, end, display),
      async frame => (await BillsService.listUsage(accountId, { ...req, ...frame }, rbacAccessId)).data?.usageList,
    ),
    // The records themselves don't tell; many are asked for of one account.
    queryClient.fetchQuery({
      queryKey: qk.bills.unposted(accountId, start, end, display, rbacAccessId),
      queryFn: async () => {
        const request = { groupBy: 'total', includes: { dimensions: [] }, toCurrency: '' };
        const bills = await listABillsSpan(accountId, request, start, end, rbacAccessId, display);
        return new Set(bills.flatMap(({ noData, timestamp }) => (noData ? timestamp.slice(0, 10) : [])));
      },
      staleTime: 20_000,
    }),
  ]);
  return { records, unposted };
}

/** Partial months always come as months, unless days are asked for. */
export function listPBillsSpan(req: PBillRequest, start: string, end: string, display?: SpanDisplay): Promise<PBill[]> {
  return listSpan(
    framesOf(start, end, display),
    async frame => (await BillsService.listPBills({ ...req, ...frame })).data?.dataPlane?.bills,
    display === 'daily' ? undefined : (days, month) => mergePBills(days, month, 'monthly'),
  );
}

export function listAiUsageAggSpan(
  req: AiUsageRequest,
  start: string,
  end: string,
  display?: SpanDisplay,
  signal?: AbortSignal,
): Promise<UsageBucket[]> {
  return listSpan(
    framesOf(start, end, display),
    async frame => (await BillsService.listAiUsageAgg({ ...req, ...frame }, signal)).data?.usageList,
  );
}

/** Without a cost centre: the whole organisation. Partial months come as with `listPBillsSpan`. */
export function listUBillsSpan(
  domainId: string,
  unitId: string | undefined,
  req: UBillRequest,
  start: string,
  end: string,
  display?: SpanDisplay,
  rbacAccessId?: string,
): Promise<UBill[]> {
  return listSpan(
    framesOf(start, end, display),
    async frame => {
      const query = { ...req, ...frame };
      const answer = unitId
        ? await BillsService.listUBills(domainId, unitId, query, rbacAccessId)
        : await BillsService.listDBills(domainId, query, rbacAccessId);
      return answer.data?.dataPlane?.bills;
    },
    display === 'daily' ? undefined : (days, month) => mergeUBills(days, month, 'monthly'),
  );
}
