import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useToast } from '#page/components/useToast.tsx';

/** Tells of files from web pages that the user waits for in vain, also when their tab isn't shown. */
export function useFailedDownloads(): void {
  const { t } = useTranslation('bills');
  const toast = useToast();
  useEffect(
    () => window.qan.browserView.onDownloadFailed(name => toast.error(`${t('download.failed')}\n${name}`)),
    [t, toast],
  );
}
