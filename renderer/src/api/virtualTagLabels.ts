import { VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import { i18n } from '../config/i18n.ts';

/** The engine's "N/A" as the reader sees it. */
export function localizeVtagUnassignedGroupKey(key: string): string {
  return key === VTAG_UNASSIGNED_SENTINEL ? i18n.t('vt:unassigned') : key;
}

/** Back to what the engine understands. */
export function delocalizeVtagUnassignedGroupKey(key: string): string {
  return key === i18n.t('vt:unassigned') ? VTAG_UNASSIGNED_SENTINEL : key;
}
