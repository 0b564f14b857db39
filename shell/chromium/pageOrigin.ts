import { randomUUID } from 'node:crypto';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { readPageFile } from '../readPageFile.ts';

/** The page's origin. Nothing listens there: the shell answers the browser's requests before they reach a network. */
export const PAGE_ORIGIN = 'https://tesvo.localhost';
/** Where large messages wait for the page, under its own origin. */
export const PARCEL_PATH = '/.parcel/';

export interface PageAnswer {
  status: number;
  type: string;
  /** In base64, as the debugging protocol wants it. */
  body: string;
}

const NOT_FOUND: PageAnswer = { status: 404, type: 'text/plain', body: '' };

/** Answers for a file of the page's folder. */
export async function answerFromFolder(folder: string, address: string): Promise<PageAnswer> {
  const file = await readPageFile(folder, address);
  return file ? { status: 200, type: file.type, body: file.content.toString('base64') } : NOT_FOUND;
}

const compress = promisify(gzip);

/** What is too large for a message of the debugging protocol. The page fetches each parcel once. */
export class Parcels {
  readonly #waiting = new Map<string, PageAnswer>();

  async putText(text: string): Promise<string> {
    return this.put('application/gzip', (await compress(text, { level: 1 })).toString('base64'));
  }

  put(type: string, body: string): string {
    const path = PARCEL_PATH + randomUUID();
    this.#waiting.set(path, { status: 200, type, body });
    return path;
  }

  take(address: string): PageAnswer {
    const path = new URL(address).pathname;
    const parcel = this.#waiting.get(path);
    this.#waiting.delete(path);
    return parcel ?? NOT_FOUND;
  }

  /** The document that they were for is gone. */
  clear(): void {
    this.#waiting.clear();
  }
}
