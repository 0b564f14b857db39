import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo, useRef } from 'react';
import type { SharedTargetList } from '#page/api/SharingService.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';

/** The same for the same shares, in whatever order the engine lists them. */
function textOf({ userTargets, teamTargetsList }: SharedTargetList): string {
  const shares = [userTargets, ...(teamTargetsList ?? [])].flatMap(holder => [
    ...(holder?.sharedAccounts ?? []),
    ...(holder?.sharedUnits ?? []),
  ]);
  return JSON.stringify(shares.map(share => JSON.stringify(share)).toSorted());
}

/**
 * Reads everything anew when others share more, less or under another name: the open views would go on showing what was
 * withdrawn, or put figures of a narrower share beside those of the wider one.
 */
export function useShareChanges(enabled: boolean): void {
  const queryClient = useQueryClient();
  const targets = useSharedTargets({ enabled, pollMs: 60_000 }).data?.data;
  const shares = useMemo(() => targets && textOf(targets), [targets]);
  const last = useRef(shares);
  useEffect(() => {
    if (last.current && shares && last.current !== shares) void queryClient.invalidateQueries();
    last.current = shares;
  }, [queryClient, shares]);
}
