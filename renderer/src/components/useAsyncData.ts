import { useQuery } from '@tanstack/react-query';
import { type RefObject, useCallback, useId, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { requireQuerySuccess } from '../api/requireQuerySuccess.ts';
import { useLastFailure } from '../api/useLastFailure.ts';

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

/** A query function that calls whichever fetcher is current when the fetch starts. */
export function delegateFetcher<T>(holder: RefObject<() => Promise<T>>): () => Promise<T> {
  return async () => requireQuerySuccess(await holder.current());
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
  const latest = useRef(fetcher);
  useLayoutEffect(() => {
    latest.current = fetcher;
  });

  const key = queryKey ?? [ownId, ...deps];
  const query = useQuery({
    queryKey: key,
    // The cache takes undefined for a mistake, but a fetcher may well have nothing to answer.
    queryFn: async () => (await delegateFetcher(latest)()) ?? null,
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
