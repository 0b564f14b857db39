import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { downloadFeedback, type SaveFile } from './downloadFeedback.ts';
import { useDownloadFeedback } from './useDownloadFeedback.ts';

/** Runs one download at a time and tells how it went until the next one begins, whatever is chosen meanwhile. */
export function useDownloadRunner() {
  const { t } = useTranslation('bills');
  const [busy, setBusy] = useState(false);
  const [feedback, tell] = useDownloadFeedback();
  async function run(save: SaveFile) {
    setBusy(true);
    tell(null);
    tell(await downloadFeedback(save, t('download.failed')));
    setBusy(false);
  }
  return { busy, feedback, run };
}
