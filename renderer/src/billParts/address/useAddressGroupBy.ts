import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import { useExistingGroupBy } from './useExistingGroupBy.ts';
import { usePatchParams } from './usePatchParams.ts';

/** The grouping that the address asks for; null without one. */
export function useAddressGroupBy(): string | null {
  const [params] = useSearchParams();
  const patch = usePatchParams();
  const asked = params.get('groupBy');
  const groupBy = useExistingGroupBy(asked);
  useEffect(() => {
    // A tab comes back with its address when the app starts anew, and nobody knows former names by then.
    if (groupBy && groupBy !== asked) patch({ groupBy });
  }, [asked, groupBy, patch]);
  return groupBy;
}
