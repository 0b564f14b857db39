import { useQueryClient } from '@tanstack/react-query';

/** The refresh of a table. All that is shown beside it is read anew with it, so that the figures still agree. */
export function usePageRefresh(refresh: () => Promise<boolean>) {
  const queryClient = useQueryClient();
  return async () => {
    const began = Date.now();
    const succeeded = await refresh();
    if (succeeded) void queryClient.invalidateQueries({ predicate: ({ state }) => state.dataUpdatedAt < began });
    return succeeded;
  };
}
