const UNIT_COLORS = [
  '#0070f3',
  '#f59e0b',
  '#8b5cf6',
  '#10b981',
  '#ef4444',
  '#06b6d4',
  '#ec4899',
  '#84cc16',
  '#f97316',
  '#6366f1',
];

const MOUNT_COLOR = '#9ca3af';

/**
 * One cost centre has one colour in all views of its organisation: its place in the engine's list decides. Mounted ones
 * aren't in it.
 */
export function unitColor(units: readonly { id: string }[], id: string): string {
  const place = units.findIndex(unit => unit.id === id);
  return place < 0 ? MOUNT_COLOR : UNIT_COLORS[place % UNIT_COLORS.length]!;
}
