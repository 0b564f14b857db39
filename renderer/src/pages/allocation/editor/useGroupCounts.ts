import { qk } from '#page/api/queryKeys.ts';
import { useRead } from '#page/api/useRead.ts';
import { groupOf, type useEditedRows } from './useEditedRows.ts';

/** How many of the rows that match have each value of what the account is divided by. They are read only if need be. */
export function useGroupCounts(
  { domainId, rulesetId }: { domainId: string; rulesetId: string },
  { request, total, count, groupBy, groupCounts, allNow }: ReturnType<typeof useEditedRows>,
  needed: boolean,
): Record<string, number> | undefined {
  const narrowed = total !== count;
  // Neither page nor order change what matches.
  const { scope: _scope, sortBy: _sortBy, sortDesc: _sortDesc, ...matching } = request;
  const matchingCounts = useRead(
    {
      queryKey: [...qk.allocation.ruleset(domainId, rulesetId), 'groupCounts', matching] as const,
      async queryFn() {
        const counts: Record<string, number> = {};
        for (const row of (await allNow?.()) ?? []) {
          const group = groupOf(row, groupBy);
          if (group !== undefined) counts[group] = (counts[group] ?? 0) + 1;
        }
        return counts;
      },
    },
    needed && narrowed && groupBy !== undefined,
  );
  return narrowed ? (matchingCounts.data ?? undefined) : groupCounts;
}
