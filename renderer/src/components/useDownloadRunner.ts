import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type DownloadFeedback, downloadFeedback, type SaveFile } from './downloadFeedback.ts';

/** Runs one download at a time and tells how it went until the next one begins, whatever is chosen meanwhile. */
export function useDownloadRunner() {
  const { t } = useTranslation('bills');
  const [busy, setBusy] = useState(false);
  const [feedback, setFeedback] = useState<DownloadFeedback | null>(null);
  async function run(save: SaveFile) {
    setBusy(true);
    setFeedback(null);
    setFeedback(await downloadFeedback(save, t('download.failed')));
    setBusy(false);
  }
  return { busy, feedback, run };
}
