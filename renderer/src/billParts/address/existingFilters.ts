import type { DimensionFilter } from '#common/billRecords.ts';
import { isVtagGroupBy, VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import type { VTagKey, VTagValue } from '#page/api/VtService.ts';

export interface ExistingFilters {
  /** All of them, with virtual tags and their values as they are called now. */
  filterDimensions: DimensionFilter[];
  /** Those whose tag or values were deleted: no costs pass them, which would read as a bill of zero. */
  gone: DimensionFilter[];
}

/** What has become of filters that a view was given a while ago. */
export function existingFilters(filters: readonly DimensionFilter[], tags: readonly VTagKey[]): ExistingFilters {
  const gone: DimensionFilter[] = [];
  const filterDimensions = filters.map(filter => {
    if (!isVtagGroupBy(filter.key)) return filter;
    const tag = tagNamed(tags, filter.key);
    if (!tag) {
      gone.push(filter);
      return filter;
    }
    const key = `vtag::${tag.key}`;
    const values = filter.values.map(value => ({ value, now: valueNow(tag.values ?? [], value) }));
    const lost = values.flatMap(({ value, now }) => (now === undefined ? [value] : []));
    if (lost.length > 0) gone.push({ key, values: lost });
    return { key, values: values.map(({ value, now }) => now ?? value) };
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

/** The tag of a grouping; one that goes by this name now, before one that did. */
export function tagNamed(tags: readonly VTagKey[], groupBy: string): VTagKey | undefined {
  const name = groupBy.slice('vtag::'.length);
  return tags.find(({ key }) => key === name) ?? tags.find(({ formerly }) => formerly?.includes(name));
}

function valueNow(values: readonly VTagValue[], name: string): string | undefined {
  const isCurrent = name === '' || name === VTAG_UNASSIGNED_SENTINEL || values.some(({ value }) => value === name);
  return isCurrent ? name : values.find(({ formerly }) => formerly?.includes(name))?.value;
}
