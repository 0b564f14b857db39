import { useQueryClient } from '@tanstack/react-query';
import { useCallback } from 'react';
import { qk } from '#page/api/queryKeys.ts';

/** Reads everything anew that hangs on a ruleset, and waits for it. */
export function useRulesetRefresh(domainId: string, rulesetId: string): () => Promise<void> {
  const queryClient = useQueryClient();
  return useCallback(
    () => queryClient.invalidateQueries({ queryKey: qk.allocation.ruleset(domainId, rulesetId) }),
    [queryClient, domainId, rulesetId],
  );
}
