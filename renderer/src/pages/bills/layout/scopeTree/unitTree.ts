import type { Unit } from '#page/api/organisationCalls.ts';

/** Whether an organisation has any cost centre. */
export function treeHasChildren(tree: Unit | null | undefined): boolean {
  return Boolean(tree?.children?.length || tree?.mounts?.length);
}

export function subtreeContainsUnit(unit: Unit, unitId: string): boolean {
  return (
    unit.id === unitId ||
    Boolean(unit.mounts?.some(({ id }) => id === unitId)) ||
    Boolean(unit.children?.some(child => subtreeContainsUnit(child, unitId)))
  );
}
