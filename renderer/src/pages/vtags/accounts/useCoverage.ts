import { useQueries, type UseQueryResult } from '@tanstack/react-query';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { ApiEnvelope } from '#page/api/apiRequest.ts';
import { oneOfMany } from '#page/api/oneOfMany.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { type VTagCoverage, VtService } from '#page/api/VtService.ts';

export interface AccountCoverage {
  loading: boolean;
  failed: boolean;
  supported: boolean;
  /** Undefined without any costs. */
  percent: number | undefined;
}

export const coverageKey = (keyId: string, accountId = '') => [
  'vt',
  'coverage',
  keyId,
  ...(accountId ? [accountId] : []),
];

/** How much of each account's cost has a value of the key, over all its bills. */
export function useCoverage(keyId: string, accounts: readonly ProvAccount[]): AccountCoverage[] {
  return useQueries({
    queries: accounts.map(({ id: accountId }) => ({
      queryKey: coverageKey(keyId, accountId),
      queryFn: async ({ signal }) =>
        requireQuerySuccess(await oneOfMany(() => VtService.getVTagCoverage({ accountId, keyId }), signal)),
    })),
    combine,
  });
}

const combine = (results: UseQueryResult<ApiEnvelope<VTagCoverage>>[]) => results.map(coverageOf);

function coverageOf({ data, isFetching }: UseQueryResult<ApiEnvelope<VTagCoverage>>): AccountCoverage {
  const { supported = false, coverage } = data?.data ?? {};
  return {
    loading: !data && isFetching,
    failed: !data && !isFetching,
    supported,
    percent: supported && coverage && coverage.total > 0 ? (coverage.assigned / coverage.total) * 100 : undefined,
  };
}
