import { copyFile, mkdtemp, open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Dispatcher } from 'undici';
import type { FileResult } from '#bridge/results.ts';
import type { FileFilter, ShellWindow } from '#shell/index.ts';
import { transferFolder } from '../../clearLeftovers.ts';
import { desktop } from '../../desktop.ts';
import { failureText } from '#common/failureText.ts';
import { makeFolder, saveFor } from '../../files.ts';
import { headOf, isWebPage, MOST_BYTES_OF_OWN, OwnFault, type RawAnswer, receiveInMemory } from '../fetchApi.ts';
import { parseDispositionFilename } from './dispositionFilename.ts';

/** An answer whose content waits in a private folder, however large it is. */
export interface Download extends RawAnswer {
  /** The name that the server proposes, else empty. */
  filename: string;
  file: string;
  /** As of a sign-in or an error: no file that anybody asks for is one. */
  isWebPage: boolean;
  isGzip: boolean;
}

/** The window over which a file dialog opens. */
export const dialogParent = (): ShellWindow | null => desktop().focusedWindow() ?? desktop().windows()[0] ?? null;

/** Hands `use` a folder of its own that is gone afterwards. */
export async function withDownloadFolder<T>(use: (folder: string) => Promise<T>): Promise<T> {
  makeFolder(transferFolder());
  const folder = await mkdtemp(join(transferFolder(), 'download-'));
  try {
    return await use(folder);
  } finally {
    // What is left of it is no reason to call a saved file a failure.
    await rm(folder, { recursive: true, force: true, maxRetries: 5 }).catch((error: unknown) => {
      console.warn('[downloads] A temporary folder stays:', error);
    });
  }
}

/** Failures and envelopes are short, and what they say is read; anything else only lies in its file. */
export async function receive(response: Dispatcher.ResponseData, folder: string): Promise<Download> {
  const file = join(folder, 'content');
  const head = headOf(response);
  const about = { ...head, file, filename: parseDispositionFilename(head.disposition) };
  if (head.status >= 400) return { ...about, ...(await receiveInMemory(response)), isWebPage: false, isGzip: false };

  await using content = await open(file, 'w+').catch(ownFault);
  for await (const piece of response.body as AsyncIterable<Uint8Array>) {
    await content.writeFile(piece).catch(ownFault);
  }
  const { size } = await content.stat();
  const isEnvelope = head.type.includes('json') && size <= MOST_BYTES_OF_OWN;
  const { buffer, bytesRead } = await content.read({ buffer: Buffer.alloc(isEnvelope ? size : 100), position: 0 });
  const beginning = buffer.subarray(0, bytesRead);
  return {
    ...about,
    pieces: isEnvelope ? [beginning] : [],
    isWebPage: isWebPage(head.type, beginning.toString('utf8', 0, 100)),
    isGzip: beginning[0] === 0x1f && beginning[1] === 0x8b,
  };
}

function ownFault(error: Error): never {
  throw new OwnFault(error.message, { cause: error });
}

/** Asks where to, and writes nothing anywhere else. */
export async function saveDownload(
  download: Download,
  title: string,
  defaultPath: string,
  filters: FileFilter[],
): Promise<FileResult> {
  const filePath = await desktop().saveDialog(dialogParent(), { title, defaultPath, filters });
  if (!filePath) return { ok: false, canceled: true };
  try {
    await saveFor(filePath, draft => copyFile(download.file, draft));
    return { ok: true, filePath };
  } catch (error) {
    return { ok: false, error: failureText(error) || 'Failed to write the file' };
  }
}
