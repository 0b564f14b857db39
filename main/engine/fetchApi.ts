import type { Readable } from 'node:stream';
import type { Dispatcher } from 'undici';
import type { ApiRequest, ApiResponse } from '#bridge/api.ts';
import { piecesAtMost } from '../readAtMost.ts';
import { isRedirect, redirected, type Sent } from '../redirects.ts';

const LOOPBACK = /^http:\/\/(?:127\.0\.0\.1|localhost|\[::1\])(?::|\/|$)/;

/** An engine's answer before anybody has read it. */
export interface RawAnswer {
  status: number;
  /** The body as it came; of one that went into a file only what the engine has to say. */
  pieces: Uint8Array[];
  /** What its sender calls it. */
  type: string;
  disposition: string | undefined;
}

/** How a call's content travels that isn't JSON in memory. */
export interface Transfer<Answer extends RawAnswer> {
  /** In place of the request's body; made anew for every sending. It tells when some more has been taken. */
  content?: (moved: () => void) => { headers: Record<string, string>; body: Readable };
  /** For so long nothing may move before the answer begins. */
  mostStillMs?: number;
  receive: (response: Dispatcher.ResponseData) => Promise<Answer>;
}

/** Something on this machine went wrong with a transfer, and the engine has no part in it. */
export class OwnFault extends Error {}

/** A request that leads out of the engine's API. */
export class BadPathError extends Error {}

/** An address without trailing slashes. */
export const normalizeBase = (address: string): string => address.replace(/\/+$/, '');

/** The request's address. */
export function engineUrl(baseUrl: string, path: string): URL {
  const base = new URL(baseUrl);
  const url = path.startsWith('/v1/') ? new URL(normalizeBase(baseUrl) + path) : undefined;
  // Dots in the path may lead elsewhere.
  const api = `${normalizeBase(base.pathname)}/v1/`;
  if (!url || url.origin !== base.origin || !url.pathname.startsWith(api))
    throw new BadPathError(`Not an engine path: ${path}`);
  return url;
}

/** What the HTTP client needs to send a request to an address. */
export const addressOf = (url: URL): { origin: string; path: string; headers: Record<string, string> } => ({
  origin: url.origin,
  path: url.pathname + url.search,
  // On the same machine compressing only costs time.
  headers: LOOPBACK.test(url.origin) ? {} : { 'Accept-Encoding': 'gzip, deflate, br' },
});

const bearer = (accessToken: string | undefined): Record<string, string> =>
  accessToken ? { Authorization: `Bearer ${accessToken}` } : {};

/** The given headers without those that the host sets itself, whatever their case. */
function withoutOwnHeaders(headers: Record<string, string> = {}): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers).filter(([name]) => !/^(?:content-type|authorization)$/i.test(name)),
  );
}

export interface EngineExchange {
  method: Dispatcher.HttpMethod;
  headers?: Record<string, string>;
  body?: Dispatcher.DispatchOptions['body'];
  signal?: AbortSignal | undefined;
  headersTimeout?: number;
}

/**
 * Sends a request to an engine. Its content and its session may be secret: redirects are followed to the same host
 * alone, and never out of an encrypted connection. `url` tells where the answer came from.
 */
export async function requestEngine(
  dispatcher: Dispatcher,
  address: URL,
  exchange: EngineExchange,
): Promise<{ response: Dispatcher.ResponseData; url: URL }> {
  const { method, body } = exchange;
  let sent: Sent<typeof body> = { url: address, method, body };
  for (let redirects = 0; ; redirects++) {
    const { headers, ...place } = addressOf(sent.url);
    const options = {
      ...exchange,
      ...place,
      method: sent.method as Dispatcher.HttpMethod,
      body: sent.body,
      headers: { ...headers, ...exchange.headers },
      // The client would follow them anywhere.
      maxRedirections: 0,
    };
    const response = await dispatcher.request(options);
    const { statusCode, headers: answered } = response;
    if (!isRedirect(statusCode) || !answered.location) return { response, url: sent.url };
    await response.body.dump();
    sent = redirected(sent, statusCode, String(answered.location), redirects);
  }
}

/** The largest answer that is read into memory, unpacked; what the host asks for itself is small. */
const MOST_BYTES = 256 * 1024 ** 2;
export const MOST_BYTES_OF_OWN = 1024 ** 2;

/** The engine answered, but more than anybody could show. */
export class TooLargeError extends Error {}

async function readPieces(stream: AsyncIterable<Uint8Array>, most = MOST_BYTES): Promise<Uint8Array[]> {
  const pieces = await piecesAtMost(most, stream);
  if (!pieces) throw new TooLargeError(`The answer is larger than ${most / 1024 ** 2} MB`);
  return pieces;
}

export const readBody = async (stream: AsyncIterable<Uint8Array>, most?: number): Promise<Buffer> =>
  Buffer.concat(await readPieces(stream, most));

/** What every answer says before its content. */
export const headOf = ({ statusCode: status, headers }: Dispatcher.ResponseData) => ({
  status,
  type: String(headers['content-type'] ?? 'application/octet-stream'),
  disposition: headers['content-disposition']?.toString(),
});

export const receiveInMemory = async (response: Dispatcher.ResponseData, most?: number): Promise<RawAnswer> => ({
  ...headOf(response),
  pieces: await readPieces(response.body, most),
});

export async function sendApiRequest<Answer extends RawAnswer>(
  baseUrl: string,
  request: ApiRequest,
  accessToken: string | undefined,
  dispatcher: Dispatcher,
  signal: AbortSignal | undefined,
  { content, mostStillMs, receive }: Transfer<Answer>,
): Promise<Answer> {
  const limit = new AbortController();
  const timer = mostStillMs
    ? setTimeout(() => limit.abort(new OwnFault('The transfer came to a standstill')), mostStillMs)
    : undefined;
  const sent = content?.(() => timer?.refresh()) ?? {
    headers: { 'Content-Type': 'application/json' },
    body: request.body === undefined ? undefined : JSON.stringify(request.body),
  };
  try {
    const { response } = await requestEngine(dispatcher, engineUrl(baseUrl, request.path), {
      method: request.method,
      headers: {
        ...withoutOwnHeaders(request.headers),
        ...sent.headers,
        ...(request.auth ? bearer(accessToken) : {}),
      },
      body: sent.body,
      signal: signal ?? limit.signal,
      // The client's own limit counts from the first byte sent.
      ...(mostStillMs && { headersTimeout: 0 }),
    });
    clearTimeout(timer);
    return await receive(response);
  } finally {
    clearTimeout(timer);
  }
}

/** An empty body is an empty object; one that isn't JSON stays a text. */
export function readAnswer({ status, text }: { status: number; text: string }): ApiResponse {
  if (!text) return { status, data: {} };
  try {
    return { status, data: JSON.parse(text) as unknown };
  } catch {
    return { status, data: text };
  }
}

/** Why an answer can't be the engine's. */
export const NOT_THE_ENGINE =
  "Something else answers in the engine's place, such as a sign-in page or a proxy on the way. Open the workspace's " +
  'address in a browser to see what it is.';

/** By what its sender calls it, or else by how it begins. */
export const isWebPage = (type: unknown, beginning: string): boolean =>
  /^(?:text\/html|application\/xhtml)/i.test(String(type)) || /^\s*<(?:!doctype|html)\b/i.test(beginning);

/** Others say "ok" as well: the engine names a code, or at least brings data. */
function isEnvelope(answer: unknown): boolean {
  if (typeof answer !== 'object' || answer === null || Array.isArray(answer)) return false;
  const { code } = answer as { code?: unknown };
  return typeof code === 'number' || ((code ?? undefined) === undefined && 'data' in answer);
}

/** Whether the engine itself says no. Gateways refuse as well, but in words of their own. */
export function isRefusal(answer: unknown): boolean {
  const { code, error } = envelopeOf(answer);
  return typeof code === 'number' && code !== 0 && typeof error?.message === 'string';
}

/**
 * As `readAnswer`. A success that isn't the engine's own is a failure: whatever was asked has not been done, and the
 * engine is out of reach for as long as something else answers. So it is while something else wants to know the user.
 * Only a write may have nothing to tell.
 */
export function readEngineAnswer(
  { status, pieces }: Pick<RawAnswer, 'status' | 'pieces'>,
  isWrite = false,
): ApiResponse {
  const response = readAnswer({ status, text: Buffer.concat(pieces).toString() });
  const isOwn = isEnvelope(response.data) || (isWrite && JSON.stringify(response.data) === '{}');
  const isForeign = status === 401 ? !isRefusal(response.data) : status < 400 && !isOwn;
  return isForeign ? { status: 503, data: { error: { message: NOT_THE_ENGINE } } } : response;
}

/** How an envelope begins that is too large to be read here. */
const ENVELOPE_BEGINS = /^\s*\{\s*"(?:code"\s*:\s*\d|data")/;

/** Whether an answer can be the engine's, by its beginning; one that can't be told so must be read. */
export const beginsAsEnvelope = ([first]: Uint8Array[]): boolean =>
  !!first && ENVELOPE_BEGINS.test(Buffer.from(first.subarray(0, 100)).toString());

/** One small exchange of the host's own with an engine. Network failures reach the caller. */
export const fetchApi = async (
  baseUrl: string,
  request: ApiRequest,
  accessToken: string | undefined,
  dispatcher: Dispatcher,
  signal: AbortSignal,
): Promise<ApiResponse> =>
  readEngineAnswer(
    await sendApiRequest(baseUrl, request, accessToken, dispatcher, signal, {
      receive: response => receiveInMemory(response, MOST_BYTES_OF_OWN),
    }),
  );

/** The members of an engine's answer that the host reads. */
export interface Envelope {
  code?: number;
  data?: Record<string, unknown> | null;
  error?: { message?: string } | null;
}

/** Whatever answered, its envelope can be read; a foreign answer's is empty. */
export const envelopeOf = (data: unknown): Envelope => (data && typeof data === 'object' ? data : {});
