import type { BillIncludes } from '#common/billRecords.ts';
import { valuesText } from '#common/valuesText.ts';
import { groupLabel } from '#page/api/groupLabel.ts';
import { labelled } from '#page/config/labelled.ts';

/** What a group goes by that lists no units. */
export function conditionText(includes: BillIncludes | null | undefined): string {
  const parts = (includes?.dimensions ?? []).map(({ key, values }) => labelled(groupLabel(key), valuesText(values)));
  const tag = includes?.tag;
  if (tag?.key) parts.push(labelled(tag.key, tag.values?.length ? valuesText(tag.values) : '*'));
  return parts.join('; ') || '*';
}
