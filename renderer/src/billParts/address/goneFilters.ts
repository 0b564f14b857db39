import type { DimensionFilter } from '#common/billRecords.ts';
import { isVtagGroupBy, VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import type { VTagKey } from '#page/api/VtService.ts';

/** Filters whose tag or values were deleted or renamed: no costs pass them, which would read as a bill of zero. */
export function goneFilters(filters: readonly DimensionFilter[], tags: readonly VTagKey[]): DimensionFilter[] {
  return filters.flatMap(({ key, values }) => {
    if (!isVtagGroupBy(key)) return [];
    const tag = tags.find(each => `vtag::${each.key}` === key);
    if (!tag) return [{ key, values }];
    const there = ['', VTAG_UNASSIGNED_SENTINEL, ...(tag.values ?? []).map(({ value }) => value)];
    const lost = values.filter(value => !there.includes(value));
    return lost.length > 0 ? [{ key, values: lost }] : [];
  });
}

/** What is left of filters without those that are gone. */
export function withoutGone(filters: readonly DimensionFilter[], gone: readonly DimensionFilter[]): DimensionFilter[] {
  return filters.flatMap(filter => {
    const lost = gone.find(({ key }) => key === filter.key);
    const values = filter.values.filter(value => !lost?.values.includes(value));
    // Without values it would let everything through.
    return !lost ? [filter] : values.length > 0 ? [{ ...filter, values }] : [];
  });
}
