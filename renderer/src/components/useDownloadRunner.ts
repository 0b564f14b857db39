import { useState } from 'react';
import { type DownloadFeedback, downloadFeedback, type SaveFile } from './downloadFeedback.ts';

/**
 * Runs one download at a time and tells how it went until the next one begins. `failed` is told of a failure without a
 * reason.
 */
export function useDownloadRunner(failed: string) {
  const [busy, setBusy] = useState(false);
  const [feedback, setFeedback] = useState<DownloadFeedback | null>(null);
  async function run(save: SaveFile) {
    setBusy(true);
    setFeedback(null);
    setFeedback(await downloadFeedback(save, failed));
    setBusy(false);
  }
  return { busy, feedback, run };
}
