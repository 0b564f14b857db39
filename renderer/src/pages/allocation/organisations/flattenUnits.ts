import type { Unit } from '#page/api/organisationCalls.ts';

/** The cost centres of a tree as choices, indented by figure spaces, which no list swallows. Mounts can't be mounted. */
export function flattenUnits(tree?: Unit | null, depth = 0): { id: string; label: string }[] {
  return (tree?.children ?? []).flatMap(unit => [
    { id: unit.id, label: '\u2007\u2007'.repeat(depth) + unit.shortName },
    ...flattenUnits(unit, depth + 1),
  ]);
}
