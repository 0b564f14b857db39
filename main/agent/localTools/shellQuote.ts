/** For a POSIX shell. */
export const shellQuote = (value: string): string => `'${value.replaceAll("'", String.raw`'\''`)}'`;

/** A program's path as a person would write it in a terminal: in quotes only where it needs them. */
export function terminalPath(path: string, platform: NodeJS.Platform): string {
  if (platform === 'win32') return /^[\w:\\./-]+$/.test(path) ? path : `"${path}"`;
  return /^[\w@%+=:,./-]+$/.test(path) ? path : shellQuote(path);
}
