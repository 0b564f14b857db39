import type { BillIncludes } from '#common/billRecords.ts';
import { withVtagActivation } from '#common/virtualTags.ts';

/** The view's filters, narrowed to what carries the tag that it groups by. */
export function calendarIncludes(groupBy: string, includes?: BillIncludes): BillIncludes {
  const given = includes ?? { dimensions: [] };
  const isCloudTag = groupBy.startsWith('tag::') && !given.tag;
  const tagged = isCloudTag ? { ...given, tag: { key: groupBy.slice('tag::'.length), values: [] } } : given;
  return withVtagActivation({ groupBy, includes: tagged }).includes;
}
