import { askEach } from '#common/askEach.ts';
import { aggregateUsageGroups } from '#common/aggregateUsage.ts';
import type { ABill, List, PBill, TimePeriod, UBill, UsageBucket } from '#common/billRecords.ts';
import type { AiUsageRequest, BillRequest, PBillRequest, RequestFrame } from '#common/billRequests.ts';
import type { UBillRequest, UsageRequest } from '#common/billRequests.ts';
import { mergePBills, mergeUBills, mergeABills } from '#common/mergeBills.ts';
import { bucketsOf, segments } from '#common/segments.ts';
import type { UsageAnswer, UsageServiceBucket } from './accountBillCalls.ts';
import type { ApiEnvelope } from './apiRequest.ts';
import { BillsService } from './BillsService.ts';
import { readShared } from './queryClient.ts';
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

/**
 * The most days in one request. In a large company a single day of all accounts has megabytes, and ten times as many by
 * cost centre or charge item: an answer couldn't hold a longer span.
 */
export const MOST_DAYS = 31;
const MOST_DETAILED_DAYS = 8;

function piecesOf(frame: RequestFrame, mostDays: number): RequestFrame[] {
  if (frame.granularity !== 'daily') return [frame];
  const days = bucketsOf(frame.timePeriod, 'daily');
  const pieces: RequestFrame[] = [];
  for (let first = 0; first < days.length; first += mostDays) {
    const piece = days.slice(first, first + mostDays);
    pieces.push({ granularity: 'daily', timePeriod: { start: piece[0]!, end: piece.at(-1)! } });
  }
  // An empty span is the engine's to judge.
  return pieces.length > 0 ? pieces : [frame];
}

/** Each may be as large as an answer gets, and the host holds them until the page has them. */
const PIECES_AT_ONCE = 2;

/** The records of a request that may be too large for one answer, in order of time. */
export async function listInPieces<Bill>(
  frame: RequestFrame,
  ask: (frame: RequestFrame) => Promise<List<Bill> | undefined>,
  mostDays = MOST_DETAILED_DAYS,
): Promise<Bill[]> {
  const answers = await askEach(piecesOf(frame, mostDays), piece => ask(piece), { atOnce: PIECES_AT_ONCE });
  return answers.flatMap(answer => answer ?? []);
}

interface SpanOptions<Bill> {
  fold?: Fold<Bill> | undefined;
  mostDays?: number;
}

/** All requests of a span, their records in order of time. */
async function listSpan<Bill>(
  frames: readonly RequestFrame[],
  ask: (frame: RequestFrame) => Promise<List<Bill> | undefined>,
  { fold, mostDays = MOST_DAYS }: SpanOptions<Bill> = {},
): Promise<Bill[]> {
  const lists = await Promise.all(
    frames.map(async frame => {
      const bills = await listInPieces(frame, ask, mostDays);
      if (!fold || frame.granularity !== 'daily' || bills.length === 0) return bills;
      return [fold(bills, frame.timePeriod.start.slice(0, 7))];
    }),
  );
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
    { fold: display === 'monthly' ? (days, month) => mergeABills(days, month, 'monthly') : undefined },
  );
}

/** One request's answer with the usage of the whole span. */
export async function listUsageSpan(
  accountId: string,
  req: UsageRequest,
  start: string,
  end: string,
  rbacAccessId?: string,
  display?: SpanDisplay,
  signal?: AbortSignal,
): Promise<ApiEnvelope<UsageAnswer>> {
  let envelope: ApiEnvelope<UsageAnswer> | undefined;
  const fold: Fold<UsageBucket> = (days, timestamp) => ({
    granularity: 'monthly',
    timestamp,
    byGroup: aggregateUsageGroups(days),
  });
  const usageList = await listSpan(
    framesOf(start, end, display),
    async frame => {
      const answer = await BillsService.listUsageV2(accountId, { ...req, ...frame }, rbacAccessId, signal);
      envelope ??= answer;
      return answer.data?.usageList;
    },
    { fold: display === 'monthly' ? fold : undefined, mostDays: MOST_DETAILED_DAYS },
  );
  return { ...envelope, data: { ...envelope?.data, usageList } };
}

/** The usage of a span for a view of a few fields: in all of them, the days of thousands of groups are too much to hold. */
export function listUsagePeriods<Period>(
  accountId: string,
  req: UsageRequest,
  { start, end }: TimePeriod,
  shorten: (bucket: UsageBucket) => Period,
  rbacAccessId?: string,
  signal?: AbortSignal,
): Promise<Period[]> {
  return listSpan(
    framesOf(start, end),
    async frame => {
      const answer = await BillsService.listUsageV2(accountId, { ...req, ...frame }, rbacAccessId, signal);
      return answer.data?.usageList?.map(shorten);
    },
    { mostDays: MOST_DETAILED_DAYS },
  );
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
    listUnposted(accountId, start, end, display, rbacAccessId),
  ]);
  return { records, unposted };
}

/**
 * The days or months of an account for which nothing is posted yet. Usage records don't tell, the bills do. They are
 * cached, since a view asks for many services of one account.
 */
export function listUnposted(
  accountId: string,
  start: string,
  end: string,
  display: SpanDisplay,
  rbacAccessId?: string,
): Promise<ReadonlySet<string>> {
  return readShared({
    queryKey: qk.bills.unposted(accountId, start, end, display, rbacAccessId),
    queryFn: async () => {
      const request = { groupBy: 'total', includes: { dimensions: [] }, toCurrency: '', skipRows: true };
      const bills = await listABillsSpan(accountId, request, start, end, rbacAccessId, display);
      return new Set(bills.flatMap(({ noData, timestamp }) => (noData ? timestamp.slice(0, 10) : [])));
    },
    staleTime: 20_000,
  });
}

/** Partial months always come as months, unless days are asked for. */
export function listPBillsSpan(req: PBillRequest, start: string, end: string, display?: SpanDisplay): Promise<PBill[]> {
  return listSpan(
    framesOf(start, end, display),
    async frame => (await BillsService.listPBills({ ...req, ...frame })).data?.dataPlane?.bills,
    { fold: display === 'daily' ? undefined : (days, month) => mergePBills(days, month, 'monthly') },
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
    {
      fold: display === 'daily' ? undefined : (days, month) => mergeUBills(days, month, 'monthly'),
      mostDays: MOST_DETAILED_DAYS,
    },
  );
}
