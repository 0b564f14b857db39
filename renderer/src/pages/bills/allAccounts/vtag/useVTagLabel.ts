import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import { vtagValueLabel } from '#page/api/virtualTagLabels.ts';

export const isUnassigned = (value: string): boolean => !value || value === VTAG_UNASSIGNED_SENTINEL;

/** Names a value of a virtual tag, also that of what has none. */
export function useVTagLabel(): (value: string) => string {
  const { t } = useTranslation('vt');
  return useCallback((value: string) => (isUnassigned(value) ? t('unassigned') : vtagValueLabel(value)), [t]);
}
