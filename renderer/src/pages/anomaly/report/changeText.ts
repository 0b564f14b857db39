// The engine writes changes as texts: an amount, behind a mark of its direction.

const RISE = /^\s*(?:🔺|▲)/u;
const FALL = /^\s*(?:⬇|▼)/u;

export function changeDirection(text: string): 'rise' | 'fall' | 'none' {
  if (RISE.test(text)) return 'rise';
  return FALL.test(text) ? 'fall' : 'none';
}

/** The amount alone. */
export function cleanAmount(text: string): string {
  // The arrow may come with the mark that asks for its colourful form.
  return text.replace(/^\s*(?:🔺|▲|⬇|▼)\uFE0F?\s*/u, '').trim();
}

export function usageChange(text: string, unit = ''): string {
  const arrow = { rise: '↑ ', fall: '↓ ', none: '' }[changeDirection(text)];
  return `${arrow}${cleanAmount(text)} ${unit}`.trim();
}
