const BULLET = '\u2022';

/** A stored credential as it may be shown: enough to tell two apart. */
export function maskValue(text: string | undefined): string {
  if (!text) return '—';
  // The engine has masked it already.
  if (/^[*\u2022]+$/.test(text)) return text;
  if (text.length <= 4) return BULLET.repeat(4);
  return text.slice(0, 2) + BULLET.repeat(Math.min(text.length - 2, 8));
}
