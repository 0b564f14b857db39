import { anomalyOverviewOptions } from './billQueries.ts';
import { useRead } from './useRead.ts';
import type { BillQuery } from '#common/billRequests.ts';

/** An account's days with the verdict on each. */
export function useABillAnomalyOverview(accountId: string, req: BillQuery, rbacAccessId?: string, enabled = true) {
  return useRead(anomalyOverviewOptions(accountId, req, rbacAccessId), enabled && accountId !== '');
}
