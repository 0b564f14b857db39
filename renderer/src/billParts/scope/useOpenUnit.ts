import { useGrant } from '#page/api/GrantContext.tsx';
import { useUnitTree } from '#page/api/useUnitTree.ts';
import { findUnit } from './scopeTree/unitTree.ts';

/** The cost centre whose view is open, as its organisation knows it today. */
export function useOpenUnit(domainId: string, unitId = '') {
  const { rbacAccessId } = useGrant();
  const tree = useUnitTree(domainId, rbacAccessId, unitId !== '').data?.data?.tree;
  const unit = findUnit(tree, unitId);
  return {
    unit,
    /** It was deleted. A locked month may still have figures of it. */
    isDeleted: Boolean(unitId && tree) && !unit,
    /** Whoever is shared one cost centre may not see the whole organisation. */
    shared: tree && tree.fullName !== '/' ? tree : undefined,
  };
}
