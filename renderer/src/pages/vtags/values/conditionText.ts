import type { BillIncludes } from '#common/billRecords.ts';
import { groupLabel } from '#page/api/groupLabel.ts';
import { labelled } from '#page/config/labelled.ts';

/** What a group goes by that lists no units. */
export function conditionText(includes: BillIncludes | null | undefined): string {
  const parts = (includes?.dimensions ?? []).map(({ key, values }) =>
    labelled(groupLabel(key), (values ?? []).join('、')),
  );
  const tag = includes?.tag;
  if (tag?.key) parts.push(labelled(tag.key, tag.values?.length ? tag.values.join('、') : '*'));
  return parts.join('; ') || '*';
}
