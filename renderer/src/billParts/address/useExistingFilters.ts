import { useMemo } from 'react';
import type { DimensionFilter } from '#common/billRecords.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import { type ExistingFilters, existingFilters } from './existingFilters.ts';
import { useOwnTags } from './useOwnTags.ts';

/** The filters that were asked for, and which of them are gone. */
export function useExistingFilters(asked: DimensionFilter[]): ExistingFilters {
  const tags = useOwnTags(asked.some(({ key }) => isVtagGroupBy(key)));
  return useMemo(() => (tags ? existingFilters(asked, tags) : { filterDimensions: asked, gone: [] }), [asked, tags]);
}
