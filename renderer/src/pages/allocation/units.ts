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

/** One cost centre has one colour in all views of its organisation: its place in the engine's list decides. */
export function unitColor(units: readonly { id: string }[], id: string): string {
  const place = Math.max(
    0,
    units.findIndex(unit => unit.id === id),
  );
  return UNIT_COLORS[place % UNIT_COLORS.length]!;
}
