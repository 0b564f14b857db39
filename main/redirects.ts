// How redirects are followed by requests whose content and key may be secret: HTTP clients would take both anywhere.

const MOST_REDIRECTS = 5;

/** An address leads to another one, which its calls must not follow. */
export class RedirectedError extends Error {
  constructor(from: URL, to: URL | null, whose = "engine's") {
    super(`The address ${from.origin} leads to ${to?.origin ?? 'nowhere'}. Enter the ${whose} own address.`);
  }
}

export interface Sent<Body> {
  url: URL;
  method: string;
  body: Body | undefined;
}

export const isRedirect = (status: number): boolean => [301, 302, 303, 307, 308].includes(status);

/**
 * The request that a redirect asks for, after `redirects` earlier ones. It goes to the same host alone, and never out of
 * an encrypted connection; else this fails.
 */
export function redirected<Body>(
  { url, method, body }: Sent<Body>,
  status: number,
  location: string,
  redirects: number,
  whose?: string,
): Sent<Body> {
  const next = URL.parse(location, url.href);
  const isUnsafe = next?.hostname !== url.hostname || (url.protocol === 'https:' && next.protocol !== 'https:');
  // A stream has been read already.
  const isSpent = body !== undefined && typeof body !== 'string';
  if (!next || isUnsafe || isSpent || redirects === MOST_REDIRECTS) throw new RedirectedError(url, next, whose);
  // To the same path it is the same request, only over https; otherwise what browsers make of it.
  const isSameRequest = (next.pathname === url.pathname && status !== 303) || status >= 307;
  return isSameRequest ? { url: next, method, body } : { url: next, method: 'GET', body: undefined };
}
