import { useMemo } from 'react';
import type { DimensionFilter } from '#common/billRecords.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import { goneFilters } from './goneFilters.ts';
import { useOwnTags } from './useOwnTags.ts';

/** Which of a view's filters are gone. */
export function useGoneFilters(filters: readonly DimensionFilter[]): DimensionFilter[] {
  const tags = useOwnTags(filters.some(({ key }) => isVtagGroupBy(key)));
  return useMemo(() => (tags ? goneFilters(filters, tags) : []), [filters, tags]);
}
