import type { DimensionFilter, List } from '#common/billRecords.ts';
import type { GrantAttributes } from './SharingService.ts';

export interface FilterCondition {
  /** A bill dimension or a tag key. */
  key: string;
  values: string;
}

/** Older grants name a dimension by `groupBy`. */
interface StoredFilter {
  key?: string;
  groupBy?: string;
  values?: List<string>;
}

/** The dimensions that narrow an account, under today's names; one without values lets everything through. */
export function storedDimensions(attributes: GrantAttributes | null | undefined): DimensionFilter[] {
  const { dimensions } = (attributes ?? {}) as { dimensions?: List<StoredFilter> };
  return (dimensions ?? []).flatMap(({ key, groupBy, values }) => {
    const name = key || groupBy;
    return name && values?.length ? [{ key: name, values }] : [];
  });
}

/** The tag that narrows an account. Older grants name it in the plural. */
export function storedTag(attributes: GrantAttributes | null | undefined): DimensionFilter | undefined {
  const { tag, tags } = (attributes ?? {}) as { tag?: StoredFilter | null; tags?: StoredFilter | null };
  const { key, values } = tag ?? tags ?? {};
  return key ? { key, values: values ?? [] } : undefined;
}

/** The conditions that narrow a shared account; null when all of it is shared. */
export function summarizeFilter(attributes: GrantAttributes | null | undefined): FilterCondition[] | null {
  const tag = storedTag(attributes);
  const conditions = [...storedDimensions(attributes), ...(tag ? [tag] : [])].map(({ key, values }) => ({
    key,
    values: values.join(', '),
  }));
  return conditions.length > 0 ? conditions : null;
}
