import { randomBytes } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { copyFile, mkdtemp, open, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import type { Dispatcher } from 'undici';
import type { FileResult } from '#bridge/results.ts';
import type { FileFilter, ShellWindow } from '#shell/index.ts';
import { transferFolder } from '../../clearLeftovers.ts';
import { desktop } from '../../desktop.ts';
import { failureText } from '../../failureText.ts';
import { makeFolder, move } from '../../files.ts';
import { isWebPage } from '../fetchApi.ts';
import { parseDispositionFilename } from './dispositionFilename.ts';

/** An answer whose content waits in a private folder, however large it is. */
export interface Download {
  status: number;
  /** The name that the server proposes, else empty. */
  filename: string;
  file: string;
  /** Its sender calls it JSON. */
  isJson: boolean;
  /** As of a sign-in or an error: no file that anybody asks for is one. */
  isWebPage: boolean;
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

export async function receive(response: Dispatcher.ResponseData, folder: string): Promise<Download> {
  const file = join(folder, 'content');
  const { statusCode: status, headers, body } = response;
  if (status >= 400) await body.dump();
  else await pipeline(body, createWriteStream(file));
  return {
    status,
    file,
    isJson: !!headers['content-type']?.includes('json'),
    isWebPage: status < 400 && isWebPage(headers['content-type'], await beginningOf(file)),
    filename: parseDispositionFilename(headers['content-disposition']?.toString()),
  };
}

async function beginningOf(path: string): Promise<string> {
  await using file = await open(path);
  const { buffer, bytesRead } = await file.read({ buffer: Buffer.alloc(100) });
  return buffer.toString('utf8', 0, bytesRead);
}

/** Asks where to, and writes nothing anywhere else. The old file there stays whole until the new one is complete. */
export async function saveDownload(
  download: Download,
  title: string,
  defaultPath: string,
  filters: FileFilter[],
): Promise<FileResult> {
  const filePath = await desktop().saveDialog(dialogParent(), { title, defaultPath, filters });
  if (!filePath) return { ok: false, canceled: true };
  // Short: the user's name may be as long as the disk allows.
  const draft = join(dirname(filePath), `.tesvo-${randomBytes(4).toString('hex')}.part`);
  try {
    await copyFile(download.file, draft);
    await move(draft, filePath);
    return { ok: true, filePath };
  } catch (error) {
    await rm(draft, { force: true }).catch(() => {});
    return { ok: false, error: failureText(error) || 'Failed to write the file' };
  }
}
