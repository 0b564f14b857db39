import { isUtf8 } from 'node:buffer';

/** The file name that an answer's "content-disposition" proposes, without any folder; empty when it proposes none. */
export function parseDispositionFilename(sent: string | undefined): string {
  if (!sent) return '';
  const header = inUtf8(sent);
  const extended = /(?:^|[;\s])filename\*\s*=\s*([^';]*)'[^']*'([^;]*)/i.exec(header);
  if (extended) return baseName(decode(extended[2]!.trim().replace(/^["']|["']$/g, '')));
  const plain = /(?:^|[;\s])filename\s*=\s*(?:"((?:[^"\\]|\\.)*)"|([^;"]*))/i.exec(header);
  const name = plain?.[1]?.replace(/\\(.)/g, '$1') ?? plain?.[2]?.trim() ?? '';
  // Many servers write other letters than English ones here as an address does.
  return baseName(/%[89a-f][\da-f]/i.test(name) ? decode(name) : name);
}

/** Others write them as they are. The HTTP client takes each byte of theirs for a letter. */
function inUtf8(text: string): string {
  const bytes = Buffer.from(text, 'latin1');
  return isUtf8(bytes) && bytes.toString('latin1') === text ? bytes.toString() : text;
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/**
 * The file's name alone: the server must not choose the folder. Characters that Windows refuses are replaced, and
 * invisible ones removed, since they can hide the real ending: one of them shows "gnp.exe" backwards.
 */
export const baseName = (path: string): string =>
  path
    .split(/[/\\]/)
    .at(-1)!
    .replace(/[\p{Cc}\p{Cf}\p{Zl}\p{Zp}]/gu, '')
    .replace(/[<>:"|?*]/g, '-')
    .trim();
