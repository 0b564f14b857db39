import { useGrant } from '#page/api/GrantContext.tsx';
import { storedDimensions, storedTag } from '#page/api/summarizeFilter.ts';
import type { SharedAccountTarget } from '#page/api/SharingService.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { filterTexts } from '#page/app/context/agent/filterTexts.ts';
import { sharedScopes } from './sharedScopes.ts';

/** The filters that a grant sets to its account; none where all of it is shared. */
export const sharedPart = (grant: Pick<SharedAccountTarget, 'attributes'> | undefined): string[] =>
  filterTexts({
    filterDimensions: storedDimensions(grant?.attributes),
    filterTags: storedTag(grant?.attributes) ?? null,
  });

/** The same of the grant by which a view reads its account. */
export function useSharedPart(): string[] {
  const { rbacAccessId, isShared } = useGrant();
  const { data } = useSharedTargets({ enabled: isShared });
  return sharedPart(sharedScopes(data?.data).accounts.find(each => each.rbacAccessId === rbacAccessId));
}
