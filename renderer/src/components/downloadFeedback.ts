import { errorMessage } from '#page/api/errorMessage.ts';

/** The path that a file was saved to, or why it wasn't. */
export type DownloadFeedback = { kind: 'success'; path: string } | { kind: 'error'; text: string };

export type SaveFile = () => Promise<{ ok: boolean; filePath?: string; canceled?: boolean; error?: string }>;

/** Has a file saved; null when the user dismissed the dialog. `failed` is told of a failure without a reason. */
export async function downloadFeedback(save: SaveFile, failed: string): Promise<DownloadFeedback | null> {
  try {
    const { ok, filePath = '', canceled, error } = await save();
    if (ok) return { kind: 'success', path: filePath };
    return canceled ? null : { kind: 'error', text: error || failed };
  } catch (error) {
    return { kind: 'error', text: errorMessage(error) || failed };
  }
}
