import type { DimensionFilter } from '#common/billRecords.ts';
import { isVtagGroupBy, VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import type { VTagKey } from '#page/api/VtService.ts';

export interface ExistingFilters {
  filterDimensions: DimensionFilter[];
  /** Those whose tag or values were deleted or renamed: no costs pass them, which would read as a bill of zero. */
  gone: DimensionFilter[];
}

/** What has become of filters that a view was given a while ago. */
export function existingFilters(filterDimensions: DimensionFilter[], tags: readonly VTagKey[]): ExistingFilters {
  const gone = filterDimensions.flatMap(({ key, values }) => {
    if (!isVtagGroupBy(key)) return [];
    const tag = tags.find(each => `vtag::${each.key}` === key);
    if (!tag) return [{ key, values }];
    const there = ['', VTAG_UNASSIGNED_SENTINEL, ...(tag.values ?? []).map(({ value }) => value)];
    const lost = values.filter(value => !there.includes(value));
    return lost.length > 0 ? [{ key, values: lost }] : [];
  });
  return { filterDimensions, gone };
}

/** What is left of filters without those that are gone. */
export function withoutGone({ filterDimensions, gone }: ExistingFilters): DimensionFilter[] {
  return filterDimensions.flatMap(filter => {
    const lost = gone.find(({ key }) => key === filter.key);
    const values = filter.values.filter(value => !lost?.values.includes(value));
    // Without values it would let everything through.
    return !lost ? [filter] : values.length > 0 ? [{ ...filter, values }] : [];
  });
}
