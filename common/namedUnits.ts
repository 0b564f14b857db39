export interface NamedUnit {
  id: string;
  /** The path, without the leading "/". */
  name: string;
  /** The end of the path that no other cost centre has: mostly its own name. */
  shortName: string;
}

/** The cost centres of an organisation's list, which begins with the organisation itself. */
export function namedUnits(list: readonly { id: string; name: string }[]): NamedUnit[] {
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
