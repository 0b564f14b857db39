import { buildBillIncludes, tagKeyOf } from '#common/billFilters.ts';
import type { BillIncludes, DimensionFilter } from '#common/billRecords.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';

/**
 * A view's filters, narrowed to one of its groups. Without a group they stand for the whole bill, which an
 * empty key does not: that is how the engine calls the group of all that has no value.
 */
export function mergeIncludesWithGroup(
  filterDimensions: readonly DimensionFilter[],
  filterTag: DimensionFilter | null | undefined,
  groupBy: string,
  groupKey: string | undefined,
): BillIncludes {
  const dimensions = [...filterDimensions];
  const virtual = isVtagGroupBy(groupBy);
  // The engine fills a virtual tag's groups only when the filters name the tag.
  if (virtual) dimensions.push({ key: groupBy, values: [] });
  const isWhole = groupKey === undefined || (groupKey === '' && (groupBy === '' || groupBy === 'total'));
  if (isWhole) return buildBillIncludes(dimensions, filterTag);

  const tagKey = tagKeyOf(groupBy);
  if (tagKey !== undefined) return buildBillIncludes(dimensions, { key: tagKey, values: [groupKey] });
  dimensions.push({ key: groupBy, values: [groupKey] });
  return buildBillIncludes(dimensions, filterTag);
}
