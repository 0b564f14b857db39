import { VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import { delocalizeVtagUnassignedGroupKey } from '#page/api/virtualTagLabels.ts';

/** Whether a group holds what carries no value of the virtual tag. */
export function isUnassignedVtagValue(groupKey: string): boolean {
  return delocalizeVtagUnassignedGroupKey(groupKey) === VTAG_UNASSIGNED_SENTINEL;
}
