import { useGrant } from '#page/api/GrantContext.tsx';
import { useVirtualTags } from '#page/api/useVirtualTags.ts';

/** The grouping that was asked for; null once its virtual tag is gone or goes by another name. */
export function useExistingGroupBy(asked: string | null): string | null {
  const { rbacAccessId } = useGrant();
  // Whoever shares an account has tags of their own.
  const isOwnTag = !rbacAccessId && !!asked?.startsWith('vtag::');
  const { data } = useVirtualTags(isOwnTag);
  const isGone = isOwnTag && data && !(data.data?.list ?? []).some(({ key }) => asked === `vtag::${key}`);
  return isGone ? null : asked;
}
