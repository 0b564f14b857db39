import { useTranslation } from 'react-i18next';
import { type ShellCrumb, useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';

/** The breadcrumb of a page below the list of accounts. */
export function useAccountBreadcrumb(...below: ShellCrumb[]): void {
  const { t } = useTranslation('account');
  useShellBreadcrumb([t('nav:sectionData'), { label: t('page.title'), to: '/accounts' }, ...below]);
}
