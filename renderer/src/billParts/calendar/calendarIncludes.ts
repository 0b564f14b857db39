import { tagKeyOf } from '#common/billFilters.ts';
import type { BillIncludes } from '#common/billRecords.ts';
import { withVtagActivation } from '#common/virtualTags.ts';

/** The view's filters, narrowed to what carries the tag that it groups by. */
export function calendarIncludes(groupBy: string, includes?: BillIncludes): BillIncludes {
  const given = includes ?? { dimensions: [] };
  const tagKey = given.tag ? undefined : tagKeyOf(groupBy);
  const tagged = tagKey === undefined ? given : { ...given, tag: { key: tagKey, values: [] } };
  return withVtagActivation({ groupBy, includes: tagged }).includes;
}
