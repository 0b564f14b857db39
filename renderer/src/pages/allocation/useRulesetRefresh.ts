import { useQueryClient } from '@tanstack/react-query';
import { useCallback } from 'react';
import { qk } from '#page/api/queryKeys.ts';

/**
 * Reads everything anew that hangs on a ruleset, its cost centres included, and resolves to whether that succeeded. Who
 * has just written something only has to wait for the reading that has begun with it.
 */
export function useRulesetRefresh(
  domainId: string,
  rulesetId: string,
): (after?: { hasBegun: boolean }) => Promise<boolean> {
  const queryClient = useQueryClient();
  return useCallback(
    async ({ hasBegun } = { hasBegun: false }) => {
      const keys = [qk.allocation.ruleset(domainId, rulesetId), qk.units.list(domainId)];
      await Promise.all(
        keys.map(queryKey => queryClient.invalidateQueries({ queryKey }, { cancelRefetch: !hasBegun })),
      );
      return keys
        .flatMap(queryKey => queryClient.getQueryCache().findAll({ queryKey, type: 'active' }))
        .every(({ state }) => state.status !== 'error');
    },
    [queryClient, domainId, rulesetId],
  );
}
