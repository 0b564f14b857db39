import { queryOptions } from '@tanstack/react-query';
import type { Granularity } from '#common/billRecords.ts';
import type { UsageRequest } from '#common/billRequests.ts';
import { segments } from '#common/segments.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { listUsageSpan } from '#page/api/billSpans.ts';
import { toUsageDetailModel } from './toUsageDetailModel.ts';
import type { UsageDetailModel, UsageDetailSelection } from './UsageDetailModel.ts';

/** Whose usage, in which currency. */
export type UsageDetailRequest = Pick<UsageRequest, 'groupBy' | 'chargeType' | 'includes' | 'toCurrency'>;

interface UsageDetailQuery {
  accountId: string;
  request: UsageDetailRequest;
  start: string;
  end: string;
  /** Of a single month or day; a range is asked for by whole months and single days. */
  granularity: Granularity;
  rbacAccessId: string;
  selection: UsageDetailSelection;
}

/** The usage behind a group of a bill, from one month or day (`start` is `end`) or from several. */
export const usageDetailOptions = (
  accountId: string,
  request: UsageDetailRequest,
  start: string,
  end: string,
  granularity: Granularity,
  rbacAccessId = '',
  selection: UsageDetailSelection = { timestamp: end },
) =>
  queryOptions({
    queryKey: [
      'bills',
      'usageDetail',
      accountId,
      request,
      start,
      end,
      granularity,
      rbacAccessId,
      selection,
      'view-v2-stream',
    ] as const,
    queryFn: ({ signal }) =>
      readUsageDetail({ accountId, request, start, end, granularity, rbacAccessId, selection }, signal),
    staleTime: 30_000,
    // Usage is large: it goes as soon as no view shows it.
    gcTime: 0,
  });

async function readUsageDetail(query: UsageDetailQuery, signal: AbortSignal): Promise<UsageDetailModel> {
  const { accountId, request, start, end, granularity, rbacAccessId, selection } = query;
  const { chargeItemKey, page } = selection;
  const asked = { ...request, ...(chargeItemKey && { chargeItemKey }) };
  const single = start === end;
  const spans = segments(start, end);
  const [first] = spans;
  const base = single || !first ? { start, end, granularity } : first;
  const frame = { granularity: base.granularity, timePeriod: { start: base.start, end: base.end } };

  if (page) {
    const detailPage = { ...page, ...(!single && { segments: spans }) };
    const paged = { ...asked, ...frame, detailMode: 'stream', detailPage } as const;
    const answer = await BillsService.listUsageV2(accountId, paged, rbacAccessId, signal);
    // An engine that knows no pages has answered for the first segment alone.
    if (answer.data?.detailPage || single || spans.length <= 1) return toUsageDetailModel(answer, selection);
  }
  const answer = single
    ? await BillsService.listUsageV2(accountId, { ...asked, ...frame }, rbacAccessId, signal)
    : await listUsageSpan(accountId, asked, start, end, rbacAccessId, undefined, signal);
  return toUsageDetailModel(answer, selection);
}
