import { createServer, type IncomingHttpHeaders, type IncomingMessage, type ServerResponse } from 'node:http';
import { pipeline } from 'node:stream/promises';
import type { Dispatcher } from 'undici';
import { normalizeBase } from '../engine/fetchApi.ts';

const NOT_FORWARDED = ['host', 'connection', 'proxy-connection', 'transfer-encoding', 'content-length'];
const NOT_ANSWERED = ['connection', 'transfer-encoding', 'keep-alive'];

export interface BrowserBridge {
  /** Where the browser finds the console. */
  address: string;
  close(): void;
}

const cookiesOf = (header = '') =>
  header
    .split(';')
    .map(cookie => cookie.trim())
    .filter(Boolean);
const cookieName = (cookie: string) => cookie.split('=', 1)[0]!.trim();

/**
 * Lets the system's browser reach a web console over a workspace's route. Only the browser that brings the one-time
 * ticket gets through.
 */
export async function startBrowserBridge(
  consoleAddress: string,
  /** Asked for each request: a lost route is built anew. */
  getDispatcher: () => Promise<Dispatcher>,
  ticket: string,
): Promise<BrowserBridge> {
  const console = URL.parse(consoleAddress);
  if (!console || !/^https?:$/.test(console.protocol)) throw new Error('Invalid Corla console URL');
  /** The console may lie below a path. */
  const folder = normalizeBase(console.pathname);
  const passCookie = `tesvo_bridge_${ticket.slice(0, 12)}=${ticket}`;
  /** Names of the cookies that the console set: the browser may hold others for this machine. */
  const consoleCookies = new Set<string>();
  let origin = '';
  let isIssued = false;

  const server = createServer((request, response) => {
    const refuse = (status: number) => response.writeHead(status, { 'Cache-Control': 'no-store' }).end();
    const target = request.url ?? '';
    // A path alone, which no reading of it turns into another host.
    const url = target.startsWith('/') ? URL.parse(target, origin) : null;
    if (url?.origin !== origin || request.headers.host !== url.host) {
      response.writeHead(400).end();
      return;
    }
    const isEntry = request.method === 'GET' && url.pathname === `${folder}/desktop-login`;
    if (!isIssued && isEntry && url.searchParams.get('__tesvo_ticket') === ticket) {
      isIssued = true;
      url.searchParams.delete('__tesvo_ticket');
      const headers = {
        Location: url.pathname + url.search,
        'Set-Cookie': `${passCookie}; HttpOnly; SameSite=Strict; Path=/`,
        'Cache-Control': 'no-store',
      };
      response.writeHead(303, headers).end();
      return;
    }
    if (!cookiesOf(request.headers.cookie).includes(passCookie)) {
      refuse(403);
      return;
    }
    forward(request, response, url).catch((error: unknown) => {
      if (response.headersSent) {
        response.destroy();
        return;
      }
      const text = error instanceof Error ? 'Corla is unreachable through this connection' : 'Bridge error';
      response.writeHead(502, { 'Cache-Control': 'no-store' }).end(text);
    });
  });

  const forwardedHeaders = (given: IncomingHttpHeaders): IncomingHttpHeaders => {
    const headers: IncomingHttpHeaders = { ...given, 'accept-encoding': 'identity' };
    for (const name of NOT_FORWARDED) delete headers[name];
    const cookies = cookiesOf(given.cookie).filter(cookie => consoleCookies.has(cookieName(cookie)));
    if (cookies.length > 0) headers.cookie = cookies.join('; ');
    else delete headers.cookie;
    if (headers.origin === origin) headers.origin = console.origin;
    if (headers.referer?.startsWith(origin)) headers.referer = console.origin + headers.referer.slice(origin.length);
    return headers;
  };

  const answeredHeaders = (given: IncomingHttpHeaders, forwarded: URL): IncomingHttpHeaders => {
    const headers = { ...given };
    for (const name of NOT_ANSWERED) delete headers[name];
    const location = headers.location && URL.parse(headers.location, forwarded.href);
    if (location && location.origin === console.origin) {
      headers.location = origin + location.pathname + location.search + location.hash;
    }
    const cookies = [given['set-cookie'] ?? []].flat();
    for (const cookie of cookies) consoleCookies.add(cookieName(cookie));
    // They are for the console's host and for https; the browser is on this machine.
    if (cookies.length > 0) {
      headers['set-cookie'] = cookies.map(cookie => cookie.replace(/;\s*(?:domain=[^;]*|secure(?=\s*(?:;|$)))/gi, ''));
    }
    return headers;
  };

  async function forward(request: IncomingMessage, response: ServerResponse, { pathname, search }: URL): Promise<void> {
    const hasBody = request.method !== 'GET' && request.method !== 'HEAD';
    const gone = new AbortController();
    response.once('close', () => gone.abort());
    const options = {
      origin: console!.origin,
      path: pathname + search,
      method: request.method as Dispatcher.HttpMethod,
      headers: forwardedHeaders(request.headers),
      body: hasBody ? request : undefined,
      headersTimeout: 30_000,
      bodyTimeout: 60_000,
      signal: gone.signal,
      // The browser follows redirects itself.
      maxRedirections: 0,
    };
    const answer = await (await getDispatcher()).request(options);
    const headers = answeredHeaders(answer.headers, new URL(pathname + search, console!.origin));
    response.writeHead(answer.statusCode, headers);
    await pipeline(answer.body, response);
  }

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(0, '127.0.0.1', resolve);
  });
  const address = server.address();
  if (!address || typeof address === 'string') {
    server.close();
    throw new Error('Could not start browser bridge');
  }
  origin = `http://127.0.0.1:${address.port}`;
  return {
    address: origin + folder,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
