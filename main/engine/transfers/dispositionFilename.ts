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
 * The server proposes a name, never a place. Windows refuses some characters, of which a time of day has one. Marks that
 * nobody sees could hide the real ending: one of them turns "gnp.exe" around.
 */
const baseName = (path: string) =>
  path
    .split(/[/\\]/)
    .at(-1)!
    .replace(/[\p{Cc}\p{Cf}\p{Zl}\p{Zp}]/gu, '')
    .replace(/[<>:"|?*]/g, '-')
    .trim();
