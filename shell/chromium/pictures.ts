import { randomUUID } from 'node:crypto';
import type { PageAnswer } from './pageOrigin.ts';

/** Where pictures of views wait for the page, under its own origin. */
export const PICTURE_PATH = '/.picture/';

/** The page fetches each picture once. */
export class Pictures {
  readonly #waiting = new Map<string, PageAnswer>();

  /** Takes base64, as views' pictures come, and answers the path. */
  put(type: string, body: string): string {
    const path = PICTURE_PATH + randomUUID();
    this.#waiting.set(path, { status: 200, type, body });
    return path;
  }

  take(path: string): PageAnswer | undefined {
    const picture = this.#waiting.get(path);
    this.#waiting.delete(path);
    return picture;
  }

  /** The document that they were for is gone. */
  clear(): void {
    this.#waiting.clear();
  }
}
