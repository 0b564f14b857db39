import { useQueries } from '@tanstack/react-query';
import { BillsService } from './BillsService.ts';
import { buildGroupByOptions } from './groupByOptions.ts';
import { qk } from './queryKeys.ts';
import { requireQuerySuccess } from './requireQuerySuccess.ts';

/** What each account can be grouped by over all its time; accounts that couldn't be read or have nothing are left out. */
export function useAccountGroupBys(accountIds: readonly string[]): ReadonlyMap<string, string[]> {
  return useQueries({
    queries: accountIds.map(accountId => ({
      queryKey: qk.bills.dims(accountId, '', ''),
      queryFn: async () =>
        requireQuerySuccess(
          await BillsService.listABillDims(accountId, {
            timePeriod: { start: '', end: '' },
            includes: { dimensions: [] },
          }),
        ),
    })),
    combine: reads =>
      new Map(
        reads.flatMap((read, index): [string, string[]][] => {
          const options = buildGroupByOptions(read.data?.data?.groupDimList ?? []);
          return options.length > 0 ? [[accountIds[index]!, options]] : [];
        }),
      ),
  });
}
