import { buildBillIncludes, tagKeyOf } from '#common/billFilters.ts';
import type { BillIncludes, DimensionFilter } from '#common/billRecords.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import { delocalizeVtagUnassignedGroupKey } from './virtualTagLabels.ts';

/** A view's filters, narrowed to one of its groups as it is shown. */
export function mergeIncludesWithGroup(
  filterDimensions: readonly DimensionFilter[],
  filterTag: DimensionFilter | null | undefined,
  groupBy: string,
  groupKey: string,
): BillIncludes {
  const tagKey = tagKeyOf(groupBy);
  if (tagKey !== undefined) return buildBillIncludes([...filterDimensions], { key: tagKey, values: [groupKey] });

  const dimensions = [...filterDimensions];
  const virtual = isVtagGroupBy(groupBy);
  // The engine fills a virtual tag's groups only when the filters name the tag.
  if (virtual) dimensions.push({ key: groupBy, values: [] });
  if (groupKey) {
    dimensions.push({ key: groupBy, values: [virtual ? delocalizeVtagUnassignedGroupKey(groupKey) : groupKey] });
  }
  return buildBillIncludes(dimensions, filterTag);
}
