import { useQuery } from '@tanstack/react-query';
import { usageHistoryOptions } from './billQueries.ts';
import { errorMessage } from './errorMessage.ts';
import type { UsageQuery } from '#common/billRequests.ts';

/** The daily quantities of one charge item. */
export function useUsageHistory(accountId: string, req: UsageQuery, rbacAccessId?: string, enabled = true) {
  const query = useQuery({ ...usageHistoryOptions(accountId, req, rbacAccessId), enabled });
  return {
    data: query.data,
    loading: query.isLoading,
    error: query.error && (errorMessage(query.error) ?? String(query.error)),
  };
}
