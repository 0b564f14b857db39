import { billSpanOptions } from './billQueries.ts';
import type { SpanDisplay } from './billSpans.ts';
import { useRead } from './useRead.ts';
import type { BillRequest } from '#common/billRequests.ts';

/** An account's bills over a span: one for each day, or one for each month. */
export function useABillsSpan(
  accountId: string,
  req: BillRequest,
  start: string,
  end: string,
  display: SpanDisplay,
  rbacAccessId?: string,
  enabled = true,
) {
  return useRead(billSpanOptions(accountId, req, start, end, display, rbacAccessId), enabled && accountId !== '');
}
