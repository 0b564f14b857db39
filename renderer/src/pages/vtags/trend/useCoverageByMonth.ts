import { useQueries } from '@tanstack/react-query';
import type { ProvAccount } from '#common/accountRecords.ts';
import { oneOfMany } from '#page/api/oneOfMany.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { VtService } from '#page/api/VtService.ts';
import { coverageRow } from './coverageRows.ts';

/** The coverage of every account up to a month; without a start, over its whole history. */
export function useCoverageByMonth(
  keyId: string,
  accounts: readonly ProvAccount[],
  start: string | undefined,
  end: string,
) {
  return useQueries({
    queries: accounts.map(({ id: accountId }) => ({
      queryKey: ['vt', 'coverageByMonth', keyId, accountId, start ?? 'all', end],
      queryFn: async ({ signal }) => {
        const request = { accountId, keyId, ...(start && { start }), end, byMonth: true };
        return requireQuerySuccess(await oneOfMany(() => VtService.getVTagCoverage(request), signal));
      },
    })),
    combine: results => ({
      rows: accounts.map((account, index) => coverageRow(account, results[index]?.data?.data)),
      loading: results.some(({ isLoading }) => isLoading),
      // An account without an answer would look as if nothing could be told of it.
      failure: results.find(({ data, error }) => error && !data)?.error,
      retry: () => Promise.all(results.filter(({ isError }) => isError).map(({ refetch }) => refetch())),
    }),
  });
}
