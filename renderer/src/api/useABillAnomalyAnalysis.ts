import { anomalyAnalysisOptions } from './billQueries.ts';
import { useBillQuery } from './useBillQuery.ts';
import type { BillQuery } from '#common/billRequests.ts';

/** An account's anomalies with their groups. */
export function useABillAnomalyAnalysis(accountId: string, req: BillQuery, rbacAccessId?: string, enabled = true) {
  return useBillQuery(anomalyAnalysisOptions(accountId, req, rbacAccessId), enabled && accountId !== '');
}
