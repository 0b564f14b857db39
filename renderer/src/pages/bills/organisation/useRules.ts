import { type UnitScope, unitsIn } from '#common/allocationMapping.ts';
import type { UBill } from '#common/billRecords.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useUnitTree } from '#page/api/useUnitTree.ts';
import { findUnit, idsBelow } from '#page/billParts/scope/scopeTree/unitTree.ts';
import type { AllocationSource } from './AllocationSource.ts';

/** The rules by which a bill came about: a mounted cost centre follows those of where it comes from. */
export function useRules({ domainId, unitId, rulesetId }: AllocationSource, bill: UBill | undefined) {
  const { rbacAccessId } = useGrant();
  const mount = unitId ? bill?.mountPoint : undefined;
  const source = mount
    ? { domainId: mount.domainIdRemote ?? '', rulesetId: mount.rulesetIdRemote ?? '', unitId: mount.unitIdRemote }
    : { domainId, rulesetId, unitId };
  const tree = useUnitTree(source.domainId, rbacAccessId, Boolean(source.unitId)).data?.data?.tree;
  if (!source.unitId) return { ...source, mount, unit: undefined };
  const known = findUnit(tree, source.unitId);
  const unit: UnitScope = {
    id: source.unitId,
    name: known?.fullName ?? (mount ? undefined : bill?.fullName),
    below: [...new Set([...idsBelow(known), ...(bill && !mount ? unitsIn(bill) : [])])],
  };
  return { ...source, mount, unit };
}
