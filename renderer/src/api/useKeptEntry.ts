import { type Query, type QueryClient, type QueryState, useQueryClient } from '@tanstack/react-query';
import { useLayoutEffect, useState } from 'react';

let session = {};
/** By reader: what it has seen last. */
const kept = new WeakMap<object, { entry: Query; session: object }>();

/** Empties the cache, also of what pages hold on to. */
export function forgetAnswers(queryClient: QueryClient): void {
  session = {};
  queryClient.clear();
}

/**
 * A page in a tab that is left aside reads nothing, so after a while the cache throws away what it shows. The page puts that
 * back: else it would begin anew with a first load, and lose what was typed in it.
 */
export function useKeptEntry(queryHash: string): void {
  const queryClient = useQueryClient();
  const [reader] = useState({});
  keepEntry(queryClient, reader, queryHash);
  // On the return its effects begin anew, also where nothing of it is drawn.
  useLayoutEffect(() => keepEntry(queryClient, reader, queryHash), [queryClient, reader, queryHash]);
}

function keepEntry(queryClient: QueryClient, reader: object, queryHash: string): void {
  const cache = queryClient.getQueryCache();
  const last = kept.get(reader);
  let entry = cache.get(queryHash);
  if (!entry && last?.session === session && last.entry.queryHash === queryHash) {
    const { queryKey, state } = last.entry;
    // It has missed what has changed meanwhile.
    const old: QueryState = { ...state, isInvalidated: true, fetchStatus: 'idle' };
    entry = cache.build(queryClient, { queryKey }, old);
  }
  if (entry) kept.set(reader, { entry, session });
}
