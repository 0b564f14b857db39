import { useSearchParams } from 'react-router';
import { useExistingGroupBy } from './useExistingGroupBy.ts';

/** The grouping that the address asks for; null without one. */
export function useAddressGroupBy(): string | null {
  const [params] = useSearchParams();
  return useExistingGroupBy(params.get('groupBy'));
}
