/*
 * Puts the resource table of a charge item under a tab strip with a single tab, labelled with an
 * icon and a translated title. The props go on to the table unchanged, and the table loads its
 * data itself.
 */
import { Server } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { DetailPanelTabs } from '#page/components/DetailPanelTabs.tsx';
import { AnomalyUsageSubRBillTable, type AnomalyUsageSubRBillProps } from './AnomalyUsageSubRBillTable.tsx';

/** What unfolds under a charge item: the resources that it was charged for. */
export function AnomalyUsageSubRBillPanel(props: AnomalyUsageSubRBillProps) {
  const { t } = useTranslation('bills');
  const label = (
    <span className="flex items-center gap-1.5">
      <Server aria-hidden className="size-3.5" />
      {t('detail.tabResources')}
    </span>
  );
  const content = <AnomalyUsageSubRBillTable {...props} />;
  return (
    <div className="px-4 py-3">
      <DetailPanelTabs tabs={[{ id: 'resources', label, content }]} />
    </div>
  );
}
