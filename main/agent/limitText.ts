/** The trimmed beginning of a text, without half a character at its end. */
export const limitText = (text: string, length: number): string =>
  text
    .trim()
    .slice(0, length)
    .replace(/[\ud800-\udbff]$/, '');
