import type { AnomalyGroup, BillIncludes, DimensionFilter } from './billRecords.ts';

type TagFilter = DimensionFilter | null | undefined;

/** The key of a cloud tag's group-by; undefined for any other group-by. */
export function tagKeyOf(groupBy: string): string | undefined {
  return groupBy.startsWith('tag::') ? groupBy.slice('tag::'.length) : undefined;
}

/** Whether bills can be grouped by it. These two only say that there are tags, of which one key has to be named. */
export const isGrouping = (groupBy: string): boolean => groupBy !== 'tag' && groupBy !== 'vtag';

/** What an account's bill is grouped by where nobody chose; "" where its record names nothing that works. */
export function ownGroupBy(account: { defaultGroupBy?: string | undefined } | null | undefined): string {
  const { defaultGroupBy = '' } = account ?? {};
  return isGrouping(defaultGroupBy) ? defaultGroupBy : '';
}

export function buildBillIncludes(dimensions: DimensionFilter[], tag?: TagFilter): BillIncludes {
  return tag ? { dimensions, tag } : { dimensions };
}

/** The filters that find the resources behind one anomalous group. */
export function buildAnomalySubRBillIncludes(
  groupBy: string,
  group: Pick<AnomalyGroup, 'groupKey' | 'dimList'>,
  filterDimensions: readonly DimensionFilter[],
  filterTag?: TagFilter,
): BillIncludes {
  const tagKey = tagKeyOf(groupBy);
  const tag = tagKey === undefined ? filterTag : { key: tagKey, values: [group.groupKey.key] };
  const own = (group.dimList ?? []).map(dim => ({ key: dim.groupBy, values: [dim.groupKey.key] }));
  return buildBillIncludes([...filterDimensions, ...own], tag);
}
