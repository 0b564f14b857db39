import { tagKeyOf } from '#common/billFilters.ts';
import type { ABill, BillIncludes, DimensionFilter } from '#common/billRecords.ts';
import { isVtagGroupBy, VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';

/** The filters that leave the resources of the shown groups; `emptyAxis`: there are no groups with a value. */
export function resourceCardIncludes(
  bills: readonly Pick<ABill, 'groups'>[],
  groupBy: string,
  dimensions: readonly DimensionFilter[],
  tag: DimensionFilter | null | undefined,
): BillIncludes & { emptyAxis: boolean } {
  const given = { dimensions: [...dimensions], ...(tag && { tag }) };
  const tagKey = tagKeyOf(groupBy);
  if (tagKey === undefined && !isVtagGroupBy(groupBy)) return { ...given, emptyAxis: false };

  const keys = new Set(bills.flatMap(({ groups }) => (groups ?? []).map(({ groupKey }) => groupKey.key)));
  for (const key of ['', VTAG_UNASSIGNED_SENTINEL]) keys.delete(key);
  const values = [...keys];
  const emptyAxis = !values.length;
  if (tagKey !== undefined) return { ...given, tag: { key: tagKey, values }, emptyAxis };
  // The first of the two switches the tag on.
  const tagged = [
    { key: groupBy, values: [] },
    { key: groupBy, values },
  ];
  return { ...given, dimensions: [...given.dimensions, ...tagged], emptyAxis };
}
