import { useGrant } from '#page/api/GrantContext.tsx';
import { useVirtualTags } from '#page/api/useVirtualTags.ts';
import type { VTagKey } from '#page/api/VtService.ts';

const NONE: VTagKey[] = [];

/** The virtual tags that a view may name; undefined as long as they aren't known. */
export function useOwnTags(enabled: boolean): readonly VTagKey[] | undefined {
  const { rbacAccessId } = useGrant();
  // Whoever shares an account has tags of their own.
  const isOwn = enabled && !rbacAccessId;
  const { data } = useVirtualTags(isOwn);
  return isOwn && data ? (data.data?.list ?? NONE) : undefined;
}
