import { useTranslation } from 'react-i18next';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useHomeAddress } from './useHomeAddress.ts';

interface OpenThings {
  domainName: string;
  /** Empty without an open cost centre. */
  unitName: string;
  /** Empty without an open account. */
  accountName: string;
}

/** The way back, step by step, from what is open in an organisation. */
export function useHomeCrumbs({ domainName, unitName, accountName }: OpenThings): void {
  const { t } = useTranslation('bills');
  const { change } = useHomeAddress();
  useShellBreadcrumb([
    t('nav:sectionCost'),
    { label: t('nav:allocation'), to: '/allocation' },
    { label: domainName, onClick: () => change({ account: '', month: '', unit: '' }) },
    ...(unitName ? [{ label: unitName, onClick: () => change({ account: '', month: '' }) }] : []),
    ...(accountName ? [accountName] : []),
  ]);
}
