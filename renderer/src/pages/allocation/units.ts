import type { UnitListEntry } from '#page/api/organisationCalls.ts';

export interface NamedUnit {
  id: string;
  /** The path, without the leading "/". */
  name: string;
  /** The end of the path that no other cost centre has: mostly its own name. */
  shortName: string;
}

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
  const place = units.findIndex(unit => unit.id === id);
  return UNIT_COLORS[Math.max(0, place) % UNIT_COLORS.length]!;
}

/** The cost centres of an organisation's list, which begins with the organisation itself. */
export function namedUnits(list: readonly UnitListEntry[]): NamedUnit[] {
  const units = list.filter(({ name }) => name !== '/').map(({ id, name }) => ({ id, name: name.replace(/^\/+/, '') }));
  const known = new Map<string, number>();
  for (const end of units.flatMap(({ name }) => endsOf(name))) known.set(end, (known.get(end) ?? 0) + 1);
  return units.map(unit => ({
    ...unit,
    shortName: endsOf(unit.name).find(end => known.get(end) === 1) ?? unit.name,
  }));
}

/** "c", "b/c" and "a/b/c" of "a/b/c". */
function endsOf(name: string): string[] {
  const parts = name.split('/');
  return parts.map((_part, place) => parts.slice(-place - 1).join('/'));
}
