import { useQuery, type UseQueryOptions } from '@tanstack/react-query';
import { errorMessage } from './errorMessage.ts';
import { useLastFailure } from './useLastFailure.ts';

export interface BillQueryResult<Data> {
  data: Data | null;
  loading: boolean;
  refreshing: boolean;
  error: string | null;
  /** Asks again; true when that succeeded. */
  refresh: (options?: { background?: boolean }) => Promise<boolean>;
}

/** A cached bill query in the form in which views read all their data. */
export function useBillQuery<Data, Key extends readonly unknown[]>(
  options: UseQueryOptions<Data, Error, Data, Key>,
  enabled = true,
): BillQueryResult<Data> {
  const query = useQuery({ ...options, enabled });

  const failure = useLastFailure(query, options.queryKey);
  const loading = query.isLoading && !failure;
  return {
    data: query.data ?? null,
    loading,
    refreshing: query.isFetching && !loading,
    error: failure && (errorMessage(failure.error) ?? String(failure.error)),
    refresh: async () => (await query.refetch()).isSuccess,
  };
}
