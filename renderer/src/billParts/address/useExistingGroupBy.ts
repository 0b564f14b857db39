import { isVtagGroupBy } from '#common/virtualTags.ts';
import { tagNamed } from './existingFilters.ts';
import { useOwnTags } from './useOwnTags.ts';

/** The grouping that was asked for, by the name that its virtual tag has now; null once that is gone. */
export function useExistingGroupBy(asked: string | null): string | null {
  const isTag = isVtagGroupBy(asked);
  const tags = useOwnTags(isTag);
  if (!isTag || !tags) return asked;
  const tag = tagNamed(tags, asked);
  return tag ? `vtag::${tag.key}` : null;
}
