import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';

/** The path that a file was saved to, or why it wasn't. */
export type DownloadFeedback = { kind: 'success'; path: string } | { kind: 'error'; text: string };

type SaveFile = () => Promise<{ ok: boolean; filePath?: string; canceled?: boolean; error?: string }>;

/** Runs one download at a time and tells how it went. */
export function useDownloadRunner() {
  const { t } = useTranslation('bills');
  const [busy, setBusy] = useState(false);
  const [feedback, setFeedback] = useState<DownloadFeedback | null>(null);
  async function run(save: SaveFile) {
    setBusy(true);
    setFeedback(null);
    try {
      const { ok, filePath = '', canceled, error } = await save();
      if (ok) setFeedback({ kind: 'success', path: filePath });
      else if (!canceled) setFeedback({ kind: 'error', text: error || t('download.failed') });
    } catch (error) {
      setFeedback({ kind: 'error', text: errorMessage(error) || t('download.failed') });
    } finally {
      setBusy(false);
    }
  }
  return { busy, feedback, run };
}
