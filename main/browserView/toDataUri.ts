import { readAtMost } from '../readAtMost.ts';

const MAX_BYTES = 512 * 1024;

/** Fetches a site's icon, without the cookies of its page; undefined when there is none of a sensible size. */
export async function toDataUri(url: string): Promise<string | undefined> {
  try {
    const response = await fetch(url, { signal: AbortSignal.timeout(30_000) });
    if (!response.ok || !response.body) return undefined;
    const content = await readAtMost(MAX_BYTES, response.body);
    if (!content) return undefined;
    const type = response.headers.get('content-type') || 'image/x-icon';
    return `data:${type};base64,${content.toString('base64')}`;
  } catch {
    return undefined;
  }
}
