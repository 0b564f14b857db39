import {
  type AccountMapping,
  type GroupMapping,
  inUnit,
  isRowMapping,
  type UnitScope,
} from '#common/allocationMapping.ts';

/**
 * Whether an account gives anything to a cost centre or to one below it. The mapping of an account that is divided by
 * resource names no cost centre: whether it is among those in the cost centre's bill decides.
 */
export function mapsToUnit(
  { accountId, isResourceMapping, groupMappingList }: AccountMapping,
  unit: UnitScope,
  billedAccounts: readonly string[],
): boolean {
  if (isResourceMapping) return billedAccounts.includes(accountId);
  return (groupMappingList ?? [])
    .flatMap((group): Pick<GroupMapping, 'unitMappingList'>[] =>
      isRowMapping(group) ? (group.groupRowMappingList ?? []) : [group],
    )
    .flatMap(({ unitMappingList }) => unitMappingList ?? [])
    .some(inUnit(unit));
}
