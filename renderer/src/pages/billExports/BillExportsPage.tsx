import { useTranslation } from 'react-i18next';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { BillExportConfigManager } from './BillExportConfigManager.tsx';

/** The buckets into which raw bill files are exported. */
export function BillExportsPage() {
  const { t } = useTranslation('nav');
  const kind = t('billExports');
  useTabMeta({ title: kind, kind, fields: [] });
  useShellBreadcrumb([t('sectionData'), kind]);
  return <BillExportConfigManager />;
}
