import type { BillFilters, DimensionFilter } from '#common/billRecords.ts';
import type { AddressPatch } from './BillsViewParams.ts';

/** How chosen filters are written into the address; those that aren't given stay as they are. */
export function filterParams({ filterDimensions, filterTags }: Partial<BillFilters>): AddressPatch {
  return {
    dims: filterDimensions && (filterDimensions.length > 0 ? JSON.stringify(filterDimensions) : null),
    tag: filterTags && JSON.stringify(filterTags),
  };
}

/** The filters that an address names. `dims` and `tag`: the values of these parameters. */
export function urlFilters(dims: string | null, tag: string | null): BillFilters {
  return { filterDimensions: read(dims), filterTags: read(tag && `[${tag}]`)[0] ?? null };
}

/** An address may come from anywhere: what isn't a list of filters is none. */
function read(text: string | null): DimensionFilter[] {
  try {
    const list: unknown = JSON.parse(text || '[]');
    return Array.isArray(list) ? list.filter(isFilter) : [];
  } catch {
    return [];
  }
}

function isFilter(value: unknown): value is DimensionFilter {
  const { key, values } = (value ?? {}) as Partial<Record<keyof DimensionFilter, unknown>>;
  return typeof key === 'string' && Array.isArray(values) && values.every(each => typeof each === 'string');
}
