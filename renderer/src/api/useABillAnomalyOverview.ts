import { anomalyOverviewOptions } from './billQueries.ts';
import { useBillQuery } from './useBillQuery.ts';
import type { BillQuery } from '#common/billRequests.ts';

/** An account's days with the verdict on each. */
export function useABillAnomalyOverview(accountId: string, req: BillQuery, rbacAccessId?: string, enabled = true) {
  return useBillQuery(anomalyOverviewOptions(accountId, req, rbacAccessId), enabled && accountId !== '');
}
