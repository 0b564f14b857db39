/*
 * Reads one page of resource summaries through useRead, under the control of `enabled`. Where a
 * grant is given, the key equals that of resourceSummaryOptions, so both must return the same
 * shape.
 */
import type { ResourceSummaryQuery } from '#common/billRequests.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useRead } from '#page/api/useRead.ts';

/** One page of the resources behind a slice of a bill. */
export const useResourceSummary = (
  accountId: string,
  request: ResourceSummaryQuery,
  rbacAccessId: string | undefined,
  enabled: boolean,
) =>
  useRead(
    {
      queryKey: ['bills', 'resourcePage', accountId, request, rbacAccessId],
      queryFn: async ({ signal }) => {
        const { data } = await BillsService.listResourceBillSummary(accountId, request, rbacAccessId, signal);
        // Missing data becomes an empty page with total 0.
        return { rows: data?.summaries ?? [], total: data?.total ?? 0, dimensions: data?.dimList ?? [] };
      },
      staleTime: 30_000,
      gcTime: 0,
    },
    enabled,
  );
