import { hashKey, MutationCache, QueryCache, QueryClient, type QueryFilters } from '@tanstack/react-query';
import { i18n } from '../config/i18n.ts';
import { DATA_CHANGED_EVENT, RemoteReadOnlyError } from './apiRequest.ts';
import { errorKind, isOutOfReach, isTooMuch } from './errorKind.ts';
import { qk } from './queryKeys.ts';

/** What accounts, organisations, teams and people are picked from. */
const lists = new Map(
  [qk.accounts.list(), qk.domains.list(), qk.sharing.targets(), qk.sharing.teams(), qk.sharing.rbacUsers()].map(
    queryKey => [hashKey(queryKey), queryKey],
  ),
);

/** Reads during which something was changed: what they answer may be from before. */
const overtaken = new WeakSet<Promise<unknown>>();

/** After how many milliseconds a read that has failed is tried again by itself; false for those that aren't. */
function looksAgainMs(error: unknown): number | false {
  if (isOutOfReach(error)) return 5000;
  // All views together must stay below what was too much.
  return isTooMuch(error) && 20_000;
}

/** Everything that the page has read from the engine. */
export const queryClient = new QueryClient({
  queryCache: new QueryCache({
    onSuccess: (_, { queryKey, promise }) => {
      if (promise && overtaken.has(promise)) void queryClient.invalidateQueries({ queryKey, exact: true });
    },
    // When the engine refuses a read, the earlier answer goes, too: the user may no longer see it.
    onError: (error, query) => {
      const kind = errorKind(error);
      if (kind === 'forbidden') query.setState({ data: undefined, dataUpdatedAt: 0 });
      // Somebody else has deleted it or no longer shares it, and the lists that led to it are as old. A list that is
      // refused itself would be asked for without end.
      if (kind !== 'error' && !lists.has(query.queryHash)) {
        for (const queryKey of lists.values())
          void queryClient.invalidateQueries({ queryKey }, { cancelRefetch: false });
      }
    },
  }),
  mutationCache: new MutationCache({
    // The engine mostly refuses a write because somebody has changed the data. What became of one that failed half-way or
    // had no answer shows in the data, too.
    onError: error => {
      if (!(error instanceof RemoteReadOnlyError)) readAnew();
    },
  }),
  defaultOptions: {
    queries: {
      // What a view and its parts ask for while they open is read once; a write makes everything stale.
      staleTime: 10_000,
      gcTime: 5 * 60_000,
      retry: false,
      // The host knows whether the engine can be reached, and the local one needs no network.
      networkMode: 'always',
      // After a sleep or in a new network the engine is often out of reach for a moment. What is shown finds it again,
      // in a hidden window as soon as that is looked at.
      refetchInterval: ({ state }) => looksAgainMs(state.error),
      refetchOnWindowFocus: ({ state }) => looksAgainMs(state.error) !== false,
    },
    mutations: { networkMode: 'always' },
  },
});

/**
 * After a change: what is shown is read anew at once, the rest when it is shown again. A view's first reading isn't broken
 * off, as later ones are, but followed by another.
 */
export function readAnew(changed: QueryFilters = {}): void {
  for (const { promise } of queryClient.getQueryCache().findAll({ ...changed, fetchStatus: 'fetching' })) {
    if (promise) overtaken.add(promise);
  }
  void queryClient.invalidateQueries(changed);
}

/**
 * A read that views share in what they put together themselves. Whoever has joined one that a change has overtaken asks
 * again: the view's own read may have begun after the change, so that nothing else would tell it.
 */
export async function readShared<Answer>(
  options: Parameters<typeof queryClient.query<Answer>>[0] & { staleTime: number },
): Promise<Answer> {
  const answer = await queryClient.query<Answer>(options);
  const isOvertaken = queryClient.getQueryState(options.queryKey)?.isInvalidated;
  return isOvertaken ? queryClient.query<Answer>(options) : answer;
}

window.addEventListener(DATA_CHANGED_EVENT, event => {
  const path = (event as CustomEvent<string | undefined>).detail;
  // No figure follows from a dashboard, and one that is arranged is stored every few seconds.
  readAnew(path?.startsWith('/v1/qan/dashboards') ? { queryKey: qk.dashboards.all() } : {});
});

// Answers grouped by a virtual tag name its groups in the language that was set when they were read.
i18n.on('languageChanged', () => {
  void queryClient.resetQueries({ predicate: ({ queryHash }) => queryHash.includes('vtag::') });
});
