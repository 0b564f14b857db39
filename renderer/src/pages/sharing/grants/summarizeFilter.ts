import type { List } from '#common/billRecords.ts';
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

/** The conditions that narrow a shared account; null when all of it is shared. */
export function summarizeFilter(attributes: GrantAttributes | null | undefined): FilterCondition[] | null {
  const { dimensions, tag } = (attributes ?? {}) as { dimensions?: List<StoredFilter>; tag?: StoredFilter | null };
  const conditions = [...(dimensions ?? []), ...(tag ? [{ key: tag.key ?? '', values: tag.values }] : [])].flatMap(
    ({ values, ...named }: StoredFilter) => {
      const key = named.key || named.groupBy;
      return key ? [{ key, values: (values ?? []).join(', ') }] : [];
    },
  );
  return conditions.length > 0 ? conditions : null;
}
