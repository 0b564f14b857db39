import { useSearchParams } from 'react-router';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import { useOwnTags } from './useOwnTags.ts';

/** The grouping that the address asks for; null without one, or once its virtual tag is gone. */
export function useAddressGroupBy(): string | null {
  const asked = useSearchParams()[0].get('groupBy');
  const tags = useOwnTags(isVtagGroupBy(asked));
  return !tags || tags.some(({ key }) => `vtag::${key}` === asked) ? asked : null;
}
