import { type AccountMapping, type GroupMapping, isRowMapping } from '#common/allocationMapping.ts';

/**
 * Whether an account gives anything to a cost centre or to one below it. The mapping of an account that is divided by
 * resource names no cost centre: whether it is among those in the cost centre's bill decides.
 */
export function mapsToUnit(
  { accountId, isResourceMapping, groupMappingList }: AccountMapping,
  unitName: string,
  billedAccounts: readonly string[],
): boolean {
  if (isResourceMapping) return billedAccounts.includes(accountId);
  const below = `${unitName.replace(/\/$/, '')}/`;
  return (groupMappingList ?? [])
    .flatMap((group): Pick<GroupMapping, 'unitMappingList'>[] =>
      isRowMapping(group) ? (group.groupRowMappingList ?? []) : [group],
    )
    .flatMap(({ unitMappingList }) => unitMappingList ?? [])
    .some(({ unitName: name }) => name !== undefined && (name === unitName || name.startsWith(below)));
}
