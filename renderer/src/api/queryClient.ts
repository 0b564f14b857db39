import { QueryClient } from '@tanstack/react-query';
import { DATA_CHANGED_EVENT } from './apiRequest.ts';

/** Everything that the page has read from the engine. */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 0,
      gcTime: 5 * 60_000,
      retry: false,
      refetchOnWindowFocus: false,
      // The host knows whether the engine can be reached, and the local one needs no network.
      networkMode: 'always',
    },
    mutations: { networkMode: 'always' },
  },
});

window.addEventListener(DATA_CHANGED_EVENT, () => void queryClient.invalidateQueries());
