import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

/** Under the page's own origin. */
export const TEXTS_PATH = '/.texts/';

/**
 * Texts that are too large for messages of the debugging protocol, which copies each several times and fails above 100
 * MB. The page fetches them over a single request whose answer never ends. The browser is led with it to a server on
 * this machine, under an address that nobody can guess. Before each text stand its number and its length in bytes.
 */
export class LargeTexts {
  #path = TEXTS_PATH + randomUUID();
  #server: Promise<Server> | undefined;
  #connection: ServerResponse | undefined;
  #waiting: Uint8Array[] = [];
  #last = 0;
  #lastSent = 0;

  /** Where the page asks for the texts. */
  get path(): string {
    return this.#path;
  }

  /** The text's number. */
  put(parts: Uint8Array[]): number {
    const length = parts.reduce((sum, part) => sum + part.length, 0);
    this.#waiting.push(headOf(++this.#last, length));
    for (const part of parts) this.#waiting.push(part);
    this.#send();
    return this.#last;
  }

  /** What was meant for a document that is gone reaches no other. */
  startAnew(): void {
    this.#path = TEXTS_PATH + randomUUID();
    this.#waiting = [];
    this.#connection?.destroy();
    this.#connection = undefined;
  }

  /** Where the browser finds what the page asks for under that path. */
  async addressOf(path: string): Promise<string | undefined> {
    if (path !== this.#path) return undefined;
    const { port } = (await (this.#server ??= this.#serve())).address() as AddressInfo;
    return `http://127.0.0.1:${port}${path}`;
  }

  async close(): Promise<void> {
    this.startAnew();
    (await this.#server)?.close();
  }

  #send(): void {
    if (!this.#connection) return;
    this.#connection.cork();
    for (const part of this.#waiting.splice(0)) this.#connection.write(part);
    this.#connection.uncork();
    this.#lastSent = this.#last;
  }

  async #serve(): Promise<Server> {
    const server = createServer((request, response) => {
      if (request.url !== this.#path) {
        response.writeHead(404).end();
        return;
      }
      // To the browser it is another origin than the page's.
      response.writeHead(200, { 'cache-control': 'no-store', 'access-control-allow-origin': '*' });
      response.flushHeaders();
      response.on('close', () => {
        if (this.#connection === response) this.#connection = undefined;
      });
      // The page has lost the earlier one.
      this.#connection?.destroy();
      this.#connection = response;
      // What went into an earlier connection and hasn't come never will.
      response.write(headOf(this.#lastSent, 0));
      this.#send();
    });
    server.listen(0, '127.0.0.1');
    await once(server, 'listening');
    server.unref();
    return server;
  }
}

function headOf(number: number, length: number): Buffer {
  const head = Buffer.alloc(8);
  head.writeUInt32LE(number);
  head.writeUInt32LE(length, 4);
  return head;
}
