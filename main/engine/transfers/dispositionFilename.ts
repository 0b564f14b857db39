/** The file name that an answer's "content-disposition" proposes, without any folder; empty when it proposes none. */
export function parseDispositionFilename(header: string | undefined): string {
  if (!header) return '';
  const extended = /(?:^|[;\s])filename\*\s*=\s*([^';]*)'[^']*'([^;]*)/i.exec(header);
  if (extended) return baseName(decode(extended[2]!.trim().replace(/^["']|["']$/g, '')));
  const plain = /(?:^|[;\s])filename\s*=\s*(?:"((?:[^"\\]|\\.)*)"|([^;"]*))/i.exec(header);
  return baseName(plain?.[1]?.replace(/\\(.)/g, '$1') ?? plain?.[2]?.trim() ?? '');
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
