import { useId } from 'react';
import { requireQuerySuccess } from './requireQuerySuccess.ts';
import { type ReadResult, useRead } from './useRead.ts';

export interface AsyncDataOptions {
  /** While false nothing is fetched. */
  enabled?: boolean;
  /**
   * Shares the answer with everyone who reads the same under this name; with `deps` behind it, it is the cache's key. It
   * also holds what the answer follows though the fetcher doesn't name it.
   */
  name?: readonly unknown[];
  /** How long an answer counts as fresh, in milliseconds; 0 for what also changes without a write to the engine. */
  staleTime?: number;
  /** How long an unobserved entry stays, in milliseconds. */
  gcTime?: number;
  /** Fetches again every so many milliseconds. */
  pollMs?: number;
}

export type AsyncData<T> = ReadResult<T>;

/**
 * Reads what a view shows, and reads it anew when `deps` change. A read that several views put together from the same
 * options has these in `api/`, for `useRead`.
 */
export function useAsyncData<T>(
  fetcher: (context: { signal: AbortSignal }) => Promise<T>,
  deps: readonly unknown[],
  { enabled = true, name, staleTime, gcTime, pollMs }: AsyncDataOptions = {},
): AsyncData<T> {
  const ownId = useId();
  return useRead<T, readonly unknown[]>(
    {
      // No grant and an empty one are the same.
      queryKey: [...(name ?? [ownId]), ...deps.map(dep => dep ?? '')],
      // The fetcher is that of the render in which the read began, never a ref to the latest one: views may share an
      // entry, and what it holds must fit its key. One that passes the signal on is cancelled when the last view that
      // waits for it has gone; any other runs to its end and fills the cache.
      // The cache refuses undefined, but a fetcher may well have nothing to answer.
      queryFn: async context => requireQuerySuccess(await fetcher(context)) ?? (null as T),
      ...(staleTime !== undefined && { staleTime }),
      ...(gcTime !== undefined && { gcTime }),
      ...(pollMs && { refetchInterval: pollMs }),
    },
    enabled,
  );
}
