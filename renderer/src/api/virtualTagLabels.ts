import { VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import { i18n } from '../config/i18n.ts';

let known = { language: '', label: '' };

/**
 * What the engine's "N/A" is called. Kept, since every row of a bill asks for it, and translating it would take longer
 * than all else that is done with the row.
 */
function unassignedLabel(): string {
  const { language } = i18n;
  if (known.language === language) return known.label;
  const label = i18n.t('vt:unassigned');
  // Before the language's texts have been loaded this is the text of another one.
  if (i18n.hasLoadedNamespace('vt')) known = { language, label };
  return label;
}

/** The engine's "N/A" as the reader sees it. */
export function localizeVtagUnassignedGroupKey(key: string): string {
  return key === VTAG_UNASSIGNED_SENTINEL ? unassignedLabel() : key;
}

/** Back to what the engine understands. */
export function delocalizeVtagUnassignedGroupKey(key: string): string {
  return key === unassignedLabel() ? VTAG_UNASSIGNED_SENTINEL : key;
}
