import { useGrant } from '#page/api/GrantContext.tsx';
import { useUnitTree } from '#page/api/useUnitTree.ts';
import { findUnit } from '#page/billParts/scope/scopeTree/unitTree.ts';

/** The cost centre whose view is open, as its organisation knows it today. */
export function useOpenUnit(domainId: string, unitId = '') {
  const { rbacAccessId } = useGrant();
  const tree = useUnitTree(domainId, rbacAccessId, unitId !== '').data?.data?.tree;
  return findUnit(tree, unitId);
}
