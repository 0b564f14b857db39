import type { BillIncludes } from '#common/billRecords.ts';
import { groupLabel } from '#page/api/groupLabel.ts';

/** What a group goes by that lists no units. */
export function conditionText(includes: BillIncludes | null | undefined): string {
  const parts = (includes?.dimensions ?? []).map(
    ({ key, values }) => `${groupLabel(key)}: ${(values ?? []).join('、')}`,
  );
  const tag = includes?.tag;
  if (tag?.key) parts.push(`${tag.key}: ${tag.values?.length ? tag.values.join('、') : '*'}`);
  return parts.join('; ') || '*';
}
