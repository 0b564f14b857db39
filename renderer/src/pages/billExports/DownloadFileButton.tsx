import { Download } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type BillExportFile, BillExportService } from '#page/api/BillExportService.ts';
import { type DownloadFeedback, downloadFeedback } from '#page/components/downloadFeedback.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { fileNameFromKey } from './fileNameFromKey.ts';

export interface DownloadFileButtonProps {
  file: BillExportFile;
  iconOnly: boolean;
  /** Null as a download begins. Nothing follows when the user dismisses it. */
  onFeedback: (feedback: DownloadFeedback | null) => void;
}

export function DownloadFileButton({ file, iconOnly, onFeedback }: DownloadFileButtonProps) {
  const { t } = useTranslation('bills');
  const [busy, setBusy] = useState(false);
  const label = t('billExport.download');
  const download = async () => {
    setBusy(true);
    onFeedback(null);
    const name = fileNameFromKey(file.shortKey || file.key);
    const save = () => BillExportService.downloadBillExportFile(file.billExportId, file.key, name);
    const feedback = await downloadFeedback(save, t('billExport.downloadFailed'));
    if (feedback) onFeedback(feedback);
    setBusy(false);
  };
  return (
    <WorkButton
      variant="outline"
      size="sm"
      className="h-7"
      Icon={Download}
      working={busy}
      disabled={busy}
      aria-label={label}
      title={iconOnly ? label : undefined}
      onClick={() => void download()}
    >
      {!iconOnly && (busy ? t('billExport.downloading') : label)}
    </WorkButton>
  );
}
