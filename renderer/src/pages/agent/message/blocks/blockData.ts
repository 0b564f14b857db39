/** A block is drawn from what an engine sent and the chat store kept: nothing in it is certain. */
export type BlockRow = Readonly<Record<string, unknown>>;

export const rowsOf = <Row extends object = BlockRow>(value: unknown): Row[] =>
  Array.isArray(value) ? value.filter(item => typeof item === 'object' && item !== null) : [];

/** A value as it came; what isn't text or a number shows as its JSON. */
export function cellText(value: unknown): string {
  if (value === undefined || value === null) return '';
  return typeof value === 'string' ? value : JSON.stringify(value);
}

export const alignClass = (align: unknown): string =>
  align === 'right' ? 'text-right' : align === 'center' ? 'text-center' : 'text-left';

const PALETTE = ['#3b82f6', '#6366f1', '#8b5cf6', '#a855f7', '#d946ef', '#ec4899', '#f97316', '#10b981'];
export const paletteColour = (index: number): string => PALETTE[index % PALETTE.length]!;
