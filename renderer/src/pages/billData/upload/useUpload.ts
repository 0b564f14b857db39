import { useTranslation } from 'react-i18next';
import type { UploadProgress } from '#bridge/bills.ts';
import type { ProvAccount } from '#common/accountRecords.ts';
import { tellChange } from '#page/api/apiRequest.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { untilStored } from '#page/api/unstored.ts';
import { createStore, useStore } from '#page/components/createStore.ts';
import { useToast } from '#page/components/useToast.tsx';

/** By account; null until the first news. They go on whatever the user looks at. */
const uploads = createStore<Readonly<Record<string, UploadProgress | null>>>({});

/** The host asks for the file and sends it; the page hears how far it is. */
export function useUpload({ id, name }: ProvAccount) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const progress = useStore(uploads)[id];

  const upload = async () => {
    uploads.set({ ...uploads.get(), [id]: null });
    const sending = BillsService.uploadRawBill(id);
    const stop = window.qan.bills.onUploadProgress(({ accountId, ...news }) => {
      if (accountId !== id) return;
      // Before that the user only chooses a file.
      if (!uploads.get()[id]) untilStored(sending, { name: `${t('management.uploadSection.title')} · ${name}` });
      uploads.set({ ...uploads.get(), [id]: news });
    });
    try {
      const result = await sending;
      if (result.ok) tellChange(`/v1/qan/prov/account/${id}/raw/file`);
      if (result.ok) {
        toast.success(t('management.uploadSection.success', { name: result.fileName ?? '' }));
      } else if (!result.canceled) {
        toast.error(result.error || t('management.uploadSection.failed'));
      }
    } catch (error) {
      toast.error(errorMessage(error) || t('management.uploadSection.failed'));
    } finally {
      stop();
      const { [id]: _, ...others } = uploads.get();
      uploads.set(others);
    }
  };
  return { uploading: progress !== undefined, progress, upload };
}
