import { hashKey, useQuery, type UseQueryOptions } from '@tanstack/react-query';
import { useState } from 'react';
import { errorMessage } from './errorMessage.ts';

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

  // A new attempt clears the query's error. Until it ends the last one still holds.
  const hash = hashKey(options.queryKey);
  const [last, setLast] = useState<{ hash: string; error: Error } | null>(null);
  if (query.isError && last?.error !== query.error) setLast({ hash, error: query.error });
  if (query.isSuccess && last) setLast(null);
  const failure = query.error ?? (query.isLoading && last?.hash === hash ? last.error : null);

  const loading = query.isLoading && !failure;
  return {
    data: query.data ?? null,
    loading,
    refreshing: query.isFetching && !loading,
    error: failure && (errorMessage(failure) ?? String(failure)),
    refresh: async () => (await query.refetch()).isSuccess,
  };
}
