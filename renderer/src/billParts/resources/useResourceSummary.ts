import type { ResourceSummaryQuery } from '#common/billRequests.ts';
import { useRead } from '#page/api/useRead.ts';
import { resourceSummaryOptions } from './resourceSummaryOptions.ts';

/** One page of the resources behind a slice of a bill. */
export function useResourceSummary(
  accountId: string,
  request: ResourceSummaryQuery,
  rbacAccessId?: string,
  enabled = true,
) {
  return useRead(resourceSummaryOptions(accountId, request, rbacAccessId), enabled);
}
