import { type AccountMapping, type GroupMapping, isRowMapping } from '#common/allocationMapping.ts';

/** Whether an account gives anything to a cost centre or to one below it. */
export function mapsToUnit({ groupMappingList }: AccountMapping, unitName: string): boolean {
  const below = `${unitName.replace(/\/$/, '')}/`;
  return (groupMappingList ?? [])
    .flatMap((group): Pick<GroupMapping, 'unitMappingList'>[] =>
      isRowMapping(group) ? (group.groupRowMappingList ?? []) : [group],
    )
    .flatMap(({ unitMappingList }) => unitMappingList ?? [])
    .some(({ unitName: name }) => name !== undefined && (name === unitName || name.startsWith(below)));
}
