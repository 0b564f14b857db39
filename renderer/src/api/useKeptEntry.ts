import { type Query, type QueryClient, type QueryState, useQueryClient } from '@tanstack/react-query';
import { useLayoutEffect, useState } from 'react';

let session = {};
/** What each reader has seen last. */
const kept = new WeakMap<object, { entry: Query; session: object }>();

/** Empties the cache, also of what pages hold on to. */
export function forgetAnswers(queryClient: QueryClient): void {
  session = {};
  queryClient.clear();
}

/**
 * Keeps the answer that a page shows. While another tab is open the page reads nothing, and after some time the cache
 * drops the answer. It is put back on the return: otherwise the page would start with a first load and lose what was
 * typed in it.
 */
export function useKeptEntry(queryHash: string): void {
  const queryClient = useQueryClient();
  const [reader] = useState({});
  keepEntry(queryClient, reader, queryHash);
  // When its tab is shown again the page may not be rendered, but its effects run.
  useLayoutEffect(() => keepEntry(queryClient, reader, queryHash), [queryClient, reader, queryHash]);
}

function keepEntry(queryClient: QueryClient, reader: object, queryHash: string): void {
  const cache = queryClient.getQueryCache();
  const last = kept.get(reader);
  let entry = cache.get(queryHash);
  if (!entry && last?.session === session && last.entry.queryHash === queryHash) {
    const { queryKey, state } = last.entry;
    // It is read again, since it may have changed meanwhile.
    const old: QueryState = { ...state, isInvalidated: true, fetchStatus: 'idle' };
    entry = cache.build(queryClient, { queryKey }, old);
  }
  if (entry) kept.set(reader, { entry, session });
}
