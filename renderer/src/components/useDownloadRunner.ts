import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type DownloadFeedback, downloadFeedback, type SaveFile } from './downloadFeedback.ts';
import { useKeyedState } from './useKeyedState.ts';

/** Runs one download at a time and tells how it went, for as long as the same is `chosen`. */
export function useDownloadRunner(...chosen: readonly string[]) {
  const { t } = useTranslation('bills');
  const [busy, setBusy] = useState(false);
  const [feedback, setFeedback] = useKeyedState<DownloadFeedback | null>(chosen.join('\n'), null);
  async function run(save: SaveFile) {
    setBusy(true);
    setFeedback(null);
    setFeedback(await downloadFeedback(save, t('download.failed')));
    setBusy(false);
  }
  return { busy, feedback, run };
}
