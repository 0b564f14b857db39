import type { Dispatcher } from 'undici';
import type { ApiRequest, ApiResponse } from '#bridge/api.ts';

const LOOPBACK = /^http:\/\/(?:127\.0\.0\.1|localhost|\[::1\])(?::|\/|$)/;

/** An engine's answer before anybody has read it. */
export interface RawAnswer {
  status: number;
  text: string;
  /** Its sender calls it JSON. */
  isJson?: boolean;
}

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

export const bearer = (accessToken: string | undefined): Record<string, string> =>
  accessToken ? { Authorization: `Bearer ${accessToken}` } : {};

/** The given headers without those that the host sets itself, whatever their case. */
export function withoutOwnHeaders(headers: Record<string, string> = {}): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers).filter(([name]) => !/^(?:content-type|authorization)$/i.test(name)),
  );
}

export async function sendApiRequest(
  baseUrl: string,
  request: ApiRequest,
  accessToken: string | undefined,
  dispatcher: Dispatcher,
  signal?: AbortSignal,
): Promise<RawAnswer> {
  const { headers, ...address } = addressOf(engineUrl(baseUrl, request.path));
  const answer = await dispatcher.request({
    ...address,
    method: request.method,
    headers: {
      ...headers,
      ...withoutOwnHeaders(request.headers),
      'Content-Type': 'application/json',
      ...(request.auth ? bearer(accessToken) : {}),
    },
    body: request.body === undefined ? undefined : JSON.stringify(request.body),
    signal,
  });
  const isJson = !!answer.headers['content-type']?.includes('json');
  return { status: answer.statusCode, text: await answer.body.text(), isJson };
}

/** An empty body is an empty object; one that isn't JSON stays a text. */
export function readAnswer({ status, text }: RawAnswer): ApiResponse {
  if (!text) return { status, data: {} };
  try {
    return { status, data: JSON.parse(text) as unknown };
  } catch {
    return { status, data: text };
  }
}

/** One exchange with an engine. Network failures reach the caller. */
export const fetchApi = async (...exchange: Parameters<typeof sendApiRequest>): Promise<ApiResponse> =>
  readAnswer(await sendApiRequest(...exchange));

/** The members of an engine's answer that the host reads. */
export interface Envelope {
  code?: number;
  data?: Record<string, unknown> | null;
  error?: { message?: string } | null;
}

/** Whatever answered, its envelope can be read; a foreign answer's is empty. */
export const envelopeOf = (data: unknown): Envelope => (data && typeof data === 'object' ? data : {});
