import type { BillIncludes } from './billRecords.ts';

/** The group key of costs that carry no value of the virtual tag. */
export const VTAG_UNASSIGNED_SENTINEL = 'N/A';

export function isVtagGroupBy(groupBy?: string | null): groupBy is `vtag::${string}` {
  return groupBy?.startsWith('vtag::') ?? false;
}

/** The engine fills a virtual tag's groups only when the filters name the tag. */
export function withVtagActivation<Query extends { groupBy?: string; includes?: BillIncludes }>(query: Query): Query {
  const { groupBy, includes } = query;
  const dimensions = includes?.dimensions ?? [];
  if (!isVtagGroupBy(groupBy) || dimensions.some(({ key }) => key === groupBy)) return query;
  return { ...query, includes: { ...includes, dimensions: [...dimensions, { key: groupBy, values: [] }] } };
}
