import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';

/**
 * Reads everything anew when others share more, less or under another name: the open views would go on showing what was
 * withdrawn, or put figures of a narrower share beside those of the wider one.
 */
export function useShareChanges(isSignedIn: boolean): void {
  const queryClient = useQueryClient();
  // An answer that says the same stays the same object.
  const shares = useSharedTargets({ enabled: isSignedIn, pollMs: 60_000 }).data?.data;
  const last = useRef(shares);
  useEffect(() => {
    if (last.current && shares && last.current !== shares) void queryClient.invalidateQueries();
    last.current = shares;
  }, [queryClient, shares]);
}
