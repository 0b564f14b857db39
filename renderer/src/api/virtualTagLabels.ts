import { VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import { i18n } from '../config/i18n.ts';

let known = { language: '', label: '' };

/** What the engine's "N/A" is called. Each row of a bill asks, and the translator takes longer than all else with it. */
function unassignedLabel(): string {
  const { language } = i18n;
  if (known.language === language) return known.label;
  const label = i18n.t('vt:unassigned');
  // Until the language's own words are there, others stand in for them.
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
