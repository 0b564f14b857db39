import { type Query, type QueryClient, useQueryClient } from '@tanstack/react-query';
import { useLayoutEffect, useRef } from 'react';

let session = {};

/** Empties the cache, also of what pages hold on to. */
export function forgetAnswers(queryClient: QueryClient): void {
  session = {};
  queryClient.clear();
}

/**
 * What a page's read begins with: the answer that the page has shown. While another tab is open the page reads nothing,
 * and after some time the cache drops the answer. Without it the page would start with a first load on the return, or with
 * a failure, and lose what was typed in it.
 */
export function useKeptAnswer<Data>(queryHash: string) {
  const last = useRef<{ entry: Query; session: object }>(undefined);
  const cache = useQueryClient().getQueryCache();
  useLayoutEffect(() => {
    const entry = cache.get(queryHash);
    if (entry) last.current = { entry, session };
  });
  return {
    initialData: () => {
      const kept = last.current;
      return kept?.session === session && kept.entry.queryHash === queryHash
        ? (kept.entry.state.data as Data | undefined)
        : undefined;
    },
    // It may have changed meanwhile.
    initialDataUpdatedAt: 0,
  };
}
