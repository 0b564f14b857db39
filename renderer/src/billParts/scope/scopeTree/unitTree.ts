import type { Unit } from '#page/api/organisationCalls.ts';

/** Whether an organisation has any cost centre. */
export function treeHasChildren(tree: Unit | null | undefined): boolean {
  return Boolean(tree?.children?.length || tree?.mounts?.length);
}

/** The cost centre or mount with this id, anywhere in a tree. */
export function findUnit(tree: Unit | null | undefined, unitId: string): Unit | undefined {
  if (!tree || tree.id === unitId) return tree ?? undefined;
  for (const unit of [...(tree.children ?? []), ...(tree.mounts ?? [])]) {
    const found = findUnit(unit, unitId);
    if (found) return found;
  }
  return undefined;
}

/** The ids of all cost centres below one, and of those that are mounted there. */
export const idsBelow = (unit: Unit | undefined): string[] =>
  [...(unit?.children ?? []), ...(unit?.mounts ?? [])].flatMap(child => [child.id, ...idsBelow(child)]);
