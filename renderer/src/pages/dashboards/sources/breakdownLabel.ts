import type { TFunction } from 'i18next';
import { groupLabel } from '#page/api/groupLabel.ts';

/** How bills of several accounts are divided, in words. */
export function breakdownLabel(t: TFunction<'bills'>, groupBy: string): string {
  switch (groupBy) {
    case 'total':
      return t('dashboard.breakdownNone');
    case 'account':
      return t('dashboard.pbillGroup.account');
    case 'provider':
      return t('dashboard.pbillGroup.provider');
    case 'unit':
      return t('dashboard.dbillGroup.unit');
    default:
      return groupLabel(groupBy);
  }
}
