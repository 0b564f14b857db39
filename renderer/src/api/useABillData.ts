import { billDataOptions } from './billQueries.ts';
import { useBillQuery } from './useBillQuery.ts';
import type { BillQuery } from '#common/billRequests.ts';

/** An account's bills of one period. */
export function useABillData(accountId: string, req: BillQuery, rbacAccessId?: string, enabled = true) {
  return useBillQuery(billDataOptions(accountId, req, rbacAccessId), enabled && accountId !== '');
}
