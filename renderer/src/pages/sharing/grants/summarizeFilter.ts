import type { DimensionFilter, List } from '#common/billRecords.ts';
import type { GrantAttributes } from '#page/api/SharingService.ts';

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

/** The dimensions that narrow an account, under today's names. */
export function storedDimensions(attributes: GrantAttributes | null | undefined): DimensionFilter[] {
  const { dimensions } = (attributes ?? {}) as { dimensions?: List<StoredFilter> };
  return (dimensions ?? []).flatMap(({ key, groupBy, values }) => {
    const name = key || groupBy;
    return name ? [{ key: name, values: values ?? [] }] : [];
  });
}

/** The conditions that narrow a shared account; null when all of it is shared. */
export function summarizeFilter(attributes: GrantAttributes | null | undefined): FilterCondition[] | null {
  const { tag } = (attributes ?? {}) as { tag?: StoredFilter | null };
  const conditions = [
    ...storedDimensions(attributes),
    ...(tag?.key ? [{ key: tag.key, values: tag.values ?? [] }] : []),
  ].map(({ key, values }) => ({ key, values: values.join(', ') }));
  return conditions.length > 0 ? conditions : null;
}
