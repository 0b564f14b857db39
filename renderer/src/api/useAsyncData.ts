import { useQuery } from '@tanstack/react-query';
import { useCallback, useId, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { requireQuerySuccess } from './requireQuerySuccess.ts';
import { useLastFailure } from './useLastFailure.ts';

export interface AsyncDataOptions {
  /** While false nothing is fetched. */
  enabled?: boolean;
  /** Shares the entry with everyone who passes the same key; every input belongs into it. */
  queryKey?: readonly unknown[];
  /** How long an unobserved entry stays, in milliseconds. */
  gcTime?: number;
  /** Fetches again every so many milliseconds. */
  pollMs?: number;
}

export interface AsyncData<T> {
  /** The last successful answer, also after a later refresh failed. */
  data: T | null;
  loading: boolean;
  refreshing: boolean;
  error: string | null;
  /** Fetches again; true when that succeeded. Never rejects. */
  refresh: () => Promise<boolean>;
}

/**
 * Reads what a view shows, and reads it anew when `deps` change. A read that several views put together from the same
 * options has these in `api/`, for `useBillQuery`.
 */
export function useAsyncData<T>(
  fetcher: () => Promise<T>,
  deps: readonly unknown[],
  { enabled = true, queryKey, gcTime, pollMs }: AsyncDataOptions = {},
): AsyncData<T> {
  const { t } = useTranslation('common');
  const ownId = useId();
  const key = queryKey ?? [ownId, ...deps];
  const query = useQuery({
    queryKey: key,
    // Each render's own fetcher: a shared entry keeps the one it got last, also when that view moves on to other inputs.
    // The cache takes undefined for a mistake, but a fetcher may well have nothing to answer.
    queryFn: async () => requireQuerySuccess(await fetcher()) ?? null,
    enabled,
    ...(gcTime !== undefined && { gcTime }),
    ...(pollMs && { refetchInterval: pollMs }),
  });

  const failure = useLastFailure(query, key);
  const loading = enabled && query.isLoading && !failure;

  const refetch = useRef(query.refetch);
  useLayoutEffect(() => {
    refetch.current = query.refetch;
  }, [query.refetch]);
  const inputs = JSON.stringify(deps);
  const refresh = useCallback(
    async () => enabled && (await refetch.current()).isSuccess,
    // oxlint-disable-next-line react/exhaustive-deps -- views reload when the identity changes, which follows the inputs
    [inputs, enabled],
  );

  return {
    data: query.data ?? null,
    loading,
    refreshing: query.isFetching && !loading,
    error: failure && ((failure.error instanceof Error && failure.error.message) || t('state.loadFailed')),
    refresh,
  };
}
