import { useTranslation } from 'react-i18next';
import { type BillExportConfig, BillExportService } from '#page/api/BillExportService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { DeletionDialog } from '#page/components/DeletionDialog.tsx';
import { ExportIdentity } from './ExportIdentity.tsx';

export function DeleteExportDialog({ exportItem, onClose }: { exportItem: BillExportConfig; onClose: () => void }) {
  const { t } = useTranslation('bills');
  const reread = useReread();
  return (
    <DeletionDialog
      title={t('billExport.delete')}
      description={t('billExport.deleteWarning')}
      submit={t('billExport.delete')}
      submitting={t('billExport.deleting')}
      onDelete={() => BillExportService.deleteBillExport(exportItem.id)}
      failed={t('billExport.deleteFailed')}
      onDeleted={() => reread(qk.billExport.list())}
      onClose={onClose}
    >
      <div className="rounded-card border border-border px-3 py-2.5">
        <ExportIdentity exportItem={exportItem} />
      </div>
    </DeletionDialog>
  );
}
