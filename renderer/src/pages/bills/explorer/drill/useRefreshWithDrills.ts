import { useQueryClient } from '@tanstack/react-query';
import { DRILL_KEY } from './useDrillColumns.ts';

/** The refresh of a bill under which drills may be open: these must not go on with the figures of before. */
export function useRefreshWithDrills(refresh: () => Promise<boolean>) {
  const queryClient = useQueryClient();
  return async () => {
    const succeeded = await refresh();
    if (succeeded) void queryClient.invalidateQueries({ queryKey: DRILL_KEY });
    return succeeded;
  };
}
