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

/**
 * A value of a virtual tag as the reader sees it. The engine is always sent the value itself: one that is really called
 * like the group of what has none stands in quotes.
 */
export function vtagValueLabel(value: string): string {
  if (value === VTAG_UNASSIGNED_SENTINEL) return unassignedLabel();
  return value === unassignedLabel() ? `“${value}”` : value;
}
