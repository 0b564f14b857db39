import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { PageAnswer } from './pageOrigin.ts';

/** Where large messages wait for the page, under its own origin. */
export const PARCEL_PATH = '/.parcel/';

/**
 * What is too large for a message of the debugging protocol, which copies every text several times and breaks off above
 * 100 MB. The page fetches each parcel once, under its own origin. A text is then read straight from this process, at an
 * address of this machine that nobody can guess.
 */
export class Parcels {
  readonly #pictures = new Map<string, PageAnswer>();
  readonly #texts = new Map<string, Buffer[]>();
  #server: Promise<Server> | undefined;

  async putText(parts: Buffer[]): Promise<string> {
    const path = PARCEL_PATH + randomUUID();
    this.#texts.set(path, parts);
    await (this.#server ??= this.#serve());
    return path;
  }

  /** In base64, as pictures of views come. */
  putPicture(type: string, body: string): string {
    const path = PARCEL_PATH + randomUUID();
    this.#pictures.set(path, { status: 200, type, body });
    return path;
  }

  takePicture(path: string): PageAnswer | undefined {
    const picture = this.#pictures.get(path);
    this.#pictures.delete(path);
    return picture;
  }

  /** Where the browser finds a text. */
  async addressOf(path: string): Promise<string | undefined> {
    if (!this.#texts.has(path)) return undefined;
    const { port } = (await this.#server)!.address() as AddressInfo;
    return `http://127.0.0.1:${port}${path}`;
  }

  /** The document that they were for is gone. */
  clear(): void {
    this.#pictures.clear();
    this.#texts.clear();
  }

  async close(): Promise<void> {
    this.clear();
    (await this.#server)?.close();
  }

  async #serve(): Promise<Server> {
    const server = createServer((request, response) => {
      const parts = this.#texts.get(request.url!);
      this.#texts.delete(request.url!);
      if (!parts) {
        response.writeHead(404).end();
        return;
      }
      response.writeHead(200, {
        'content-type': 'application/json',
        'content-length': parts.reduce((sum, part) => sum + part.length, 0),
        'cache-control': 'no-store',
        // To the browser it is another origin than the page's.
        'access-control-allow-origin': '*',
      });
      for (const part of parts) response.write(part);
      response.end();
    });
    server.listen(0, '127.0.0.1');
    await once(server, 'listening');
    server.unref();
    return server;
  }
}
