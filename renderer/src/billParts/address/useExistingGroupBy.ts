import { isVtagGroupBy } from '#common/virtualTags.ts';
import { useOwnTags } from './useOwnTags.ts';

/** The grouping that was asked for; null once its virtual tag is gone. */
export function useExistingGroupBy(asked: string | null): string | null {
  const tags = useOwnTags(isVtagGroupBy(asked));
  return !tags || tags.some(({ key }) => `vtag::${key}` === asked) ? asked : null;
}
