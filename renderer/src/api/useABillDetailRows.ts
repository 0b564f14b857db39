import { billDetailRowsOptions } from './billQueries.ts';
import type { SpanDisplay } from './billSpans.ts';
import { useRead } from './useRead.ts';
import type { BillRequest } from '#common/billRequests.ts';

/** The rows under an account's bills: one for each combination of dimension values. */
export function useABillDetailRows(
  accountId: string,
  req: BillRequest,
  start: string,
  end: string,
  display: SpanDisplay,
  rbacAccessId?: string,
) {
  return useRead(billDetailRowsOptions(accountId, req, start, end, display, rbacAccessId), accountId !== '');
}
