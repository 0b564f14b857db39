import { useQueries } from '@tanstack/react-query';
import { buildGroupByOptions } from './groupByOptions.ts';
import { oneOfMany } from './oneOfMany.ts';
import { billDimsOptions } from './useBillDims.ts';

/** What each account can be grouped by over all its time; accounts that couldn't be read or have nothing are left out. */
export function useAccountGroupBys(accountIds: readonly string[]): ReadonlyMap<string, string[]> {
  return useQueries({
    queries: accountIds.map(accountId => {
      const { queryKey, queryFn } = billDimsOptions(accountId);
      return { queryKey, queryFn: ({ signal }: { signal: AbortSignal }) => oneOfMany(queryFn, signal) };
    }),
    combine: reads =>
      new Map(
        reads.flatMap((read, index): [string, string[]][] => {
          const options = buildGroupByOptions(read.data ?? []);
          return options.length > 0 ? [[accountIds[index]!, options]] : [];
        }),
      ),
  });
}
