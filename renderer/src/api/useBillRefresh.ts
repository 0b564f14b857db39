import { useQueryClient } from '@tanstack/react-query';

/** The refresh of an account's bill. All that explains the bill is read anew with it, so that the figures still add up. */
export function useBillRefresh(accountId: string, refresh: () => Promise<boolean>) {
  const queryClient = useQueryClient();
  return async () => {
    const began = Date.now();
    const succeeded = await refresh();
    if (succeeded) {
      void queryClient.invalidateQueries({
        predicate: ({ queryKey, state }) => queryKey.includes(accountId) && state.dataUpdatedAt < began,
      });
    }
    return succeeded;
  };
}
