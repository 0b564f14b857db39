/*
 * Builds the query options for one page of resource summaries, and flattens the reply into rows,
 * total and dimensions. A reply without data reads as an empty page.
 */
import { queryOptions } from '@tanstack/react-query';
import type { ResourceSummaryQuery } from '#common/billRequests.ts';
import { BillsService } from '#page/api/BillsService.ts';

/** One page of the resources behind a slice of a bill. */
export const resourceSummaryOptions = (accountId: string, request: ResourceSummaryQuery, rbacAccessId = '') =>
  queryOptions({
    queryKey: ['bills', 'resourcePage', accountId, request, rbacAccessId],
    // Passing `signal` on lets a cancelled query abort its request.
    queryFn: async ({ signal }) => {
      const { data } = await BillsService.listResourceBillSummary(accountId, request, rbacAccessId, signal);
      return { rows: data?.summaries ?? [], total: data?.total ?? 0, dimensions: data?.dimList ?? [] };
    },
    staleTime: 30_000,
    gcTime: 0,
  });
