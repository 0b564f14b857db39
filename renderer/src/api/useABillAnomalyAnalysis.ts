/*
 * Joins the options of the anomaly analysis query to `useRead` and decides when it may run.
 */
import { anomalyAnalysisOptions } from './billQueries.ts';
import { useRead } from './useRead.ts';
import type { BillQuery } from '#common/billRequests.ts';

/** An account's anomalies with their groups. */
export function useABillAnomalyAnalysis(accountId: string, req: BillQuery, rbacAccessId?: string, enabled = true) {
  // An empty account id keeps the read disabled, whatever `enabled` says.
  return useRead(anomalyAnalysisOptions(accountId, req, rbacAccessId), enabled && accountId !== '');
}
