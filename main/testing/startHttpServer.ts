/*
 * Runs an HTTP or HTTPS server on this machine for a test. A request is noted, its body read, and
 * the test's function asked; gaps in its answer are filled with defaults. The caller holds the
 * same list of requests that the server fills, and ends the server with `stop`.
 */
import { createServer, type IncomingMessage, type RequestListener } from 'node:http';
import { createServer as createTlsServer, type ServerOptions } from 'node:https';
import { text } from 'node:stream/consumers';
import { listen } from './listen.ts';

interface SeenRequest {
  method: string;
  path: string;
  headers: IncomingMessage['headers'];
  body: string;
  /** The address that it came from. */
  from: string;
}

/** What a test's engine answers: an envelope that fits its status, or what it says itself. */
export type TestAnswer = { status?: number; headers?: Record<string, string | string[]>; body?: unknown };
export type Answering = (request: SeenRequest) => TestAnswer | Promise<TestAnswer>;

export interface TestServer {
  url: string;
  port: number;
  requests: SeenRequest[];
  stop(): Promise<void>;
}

/** A server that notes its requests and answers as the test says. */
export async function startHttpServer(
  answer: Answering,
  { tls, at = 0 }: { tls?: ServerOptions; at?: number } = {},
): Promise<TestServer> {
  const requests: SeenRequest[] = [];
  const respond: RequestListener = (request, response) => {
    void (async () => {
      const { method = '', url: path = '', headers } = request;
      const seen = { method, path, headers, body: '', from: request.socket.remoteAddress ?? '' };
      // Noted on arrival, before the body is read. The body is filled in on the same object later,
      // so it may still be empty.
      requests.push(seen);
      seen.body = await text(request).catch(() => '');
      const { status = 200, headers: own = {}, ...given } = await answer(seen);
      const refusal = { code: status, error: { message: `HTTP ${status}` } };
      // An empty answer gives status 200 with { code: 0 }; a status of 404 alone gives code 404
      // and the message "HTTP 404".
      const body = given.body ?? (status < 400 ? { code: 0 } : refusal);
      const content = typeof body === 'string' || Buffer.isBuffer(body) ? body : JSON.stringify(body);
      response.writeHead(status, { 'content-type': 'application/json', ...own }).end(content);
    })();
  };
  const server = tls ? createTlsServer(tls, respond) : createServer(respond);
  const port = await listen(server, at);
  return {
    url: `${tls ? 'https' : 'http'}://127.0.0.1:${port}`,
    port,
    requests,
    stop: () =>
      new Promise(resolve => {
        // `close` calls back only when the last connection has ended, so those kept alive are cut
        // right after it.
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}
