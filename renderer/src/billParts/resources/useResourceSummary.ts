import type { ResourceSummaryQuery } from '#common/billRequests.ts';
import { useBillQuery } from '#page/api/useBillQuery.ts';
import { resourceSummaryOptions } from './resourceSummaryOptions.ts';

/** One page of the resources behind a slice of a bill. */
export function useResourceSummary(
  accountId: string,
  request: ResourceSummaryQuery,
  rbacAccessId?: string,
  enabled = true,
) {
  return useBillQuery(resourceSummaryOptions(accountId, request, rbacAccessId), enabled);
}
