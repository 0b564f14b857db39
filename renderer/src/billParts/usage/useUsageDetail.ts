import type { Granularity } from '#common/billRecords.ts';
import type { UsageDetailPageRequest, UsageRequest } from '#common/billRequests.ts';
import { segments } from '#common/segments.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { listUsageSpan } from '#page/api/billSpans.ts';
import { useRead } from '#page/api/useRead.ts';
import { toUsageDetailModel } from './toUsageDetailModel.ts';
import type { UsageDetailModel } from './UsageDetailModel.ts';

interface UsageDetailQuery {
  accountId: string;
  /** Whose usage, in which currency. */
  request: Pick<UsageRequest, 'groupBy' | 'chargeType' | 'includes' | 'toCurrency'>;
  start: string;
  end: string;
  /** Of a single month or day; a range is asked for by whole months and single days. */
  granularity: Granularity;
  rbacAccessId: string | undefined;
  /** One charge item's name, else its code, else "—". */
  chargeItemKey: string | undefined;
  /** How the engine sorts, searches and pages the rows. */
  page: Omit<UsageDetailPageRequest, 'segments'>;
}

/** The usage behind a group of a bill, from one month or day (`start` is `end`) or from several. */
export const useUsageDetail = (query: UsageDetailQuery) =>
  useRead({
    queryKey: ['bills', 'usageDetail', query],
    queryFn: ({ signal }) => readUsageDetail(query, signal),
    staleTime: 30_000,
    // Usage is large: it goes as soon as no view shows it.
    gcTime: 0,
  });

async function readUsageDetail(query: UsageDetailQuery, signal: AbortSignal): Promise<UsageDetailModel> {
  const { accountId, request, start, end, granularity, rbacAccessId, chargeItemKey, page } = query;
  const asked = { ...request, ...(chargeItemKey && { chargeItemKey }) };
  const single = start === end;
  const spans = segments(start, end);
  const [first] = spans;
  const base = single || !first ? { start, end, granularity } : first;
  const frame = { granularity: base.granularity, timePeriod: { start: base.start, end: base.end } };
  const detailPage = { ...page, ...(!single && { segments: spans }) };
  const paged = { ...asked, ...frame, detailMode: 'stream', detailPage } as const;
  const answer = await BillsService.listUsageV2(accountId, paged, rbacAccessId, signal);
  // An engine that knows no pages has answered for the first segment alone.
  const isWhole = answer.data?.detailPage || single || spans.length <= 1;
  return toUsageDetailModel(
    isWhole ? answer : await listUsageSpan(accountId, asked, start, end, rbacAccessId, undefined, signal),
    chargeItemKey,
  );
}
