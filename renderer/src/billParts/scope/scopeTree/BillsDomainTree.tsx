/*
 * Shows one organisation as a row with a caret, and its cost centres below it while it is
 * unfolded. The tree is read through `useUnitTree` when the row is unfolded or a search is on, and
 * is then handed to `UnitTreeBranch` with what its rows share. A search hides the organisation
 * unless its name, its id or something in its tree matches. While that can't be told yet, a hidden
 * marker stands in for the row, and `BillsScopeTreeContent` looks for it before it says that
 * nothing was found.
 */
import { useState } from 'react';
import { useLocation } from 'react-router';
import type { Domain } from '#page/api/organisationCalls.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { domainPath, segmentAfter } from '#page/components/scopePaths.ts';
import { useUnitTree } from '#page/api/useUnitTree.ts';
import { useBillsScopeDrawer } from '#page/components/BillsScopeDrawerContext.ts';
import { domainMatchesSearch, unitTreeMatchesSearch } from './scopeSearch.ts';
import { ScopeTreeLink } from './ScopeTreeLink.tsx';
import { TreeCaret } from '#page/components/tree/TreeCaret.tsx';
import { TreeLoading } from '#page/components/tree/TreeLoading.tsx';
import { TreeReadError } from '#page/components/tree/TreeReadError.tsx';
import { TREE_BRANCH, TREE_ROW } from '#page/components/tree/treeRow.ts';
import { UnitTreeBranch } from './UnitTreeNode.tsx';
import { treeHasChildren } from './unitTree.ts';
import { useOpenOnFind } from './useOpenOnFind.ts';

interface BillsDomainTreeProps {
  domain: Domain;
  search: string;
  startExpanded?: boolean;
  /** The access id under which the whole organisation is shared. */
  grant?: string;
}

/** An organisation with its cost centres, which are read once they are wanted. */
export function BillsDomainTree({ domain, search, startExpanded = false, grant }: BillsDomainTreeProps) {
  const { basePath } = useBillsScopeDrawer();
  const { pathname } = useLocation();
  const query = normalizeSearchQuery(search);
  // Built without the grant, because it is compared with the pathname, which holds no query
  // string.
  const path = domainPath(basePath, domain.id);
  // The slash keeps ids apart that begin alike: with `/bills/domain/4` as the path,
  // `/bills/domain/42` isn't below it, but `/bills/domain/4/unit/u1` is.
  const active = pathname === path || pathname.startsWith(`${path}/`);

  // Both count only when the row is mounted; after that the caret and the search decide.
  const [expanded, setExpanded] = useState(startExpanded || active);
  // A search needs the tree of a folded organisation too, as the match may be in one of its cost
  // centres.
  const { data, loading, error, refresh } = useUnitTree(domain.id, grant, expanded || query !== '');
  const tree = data?.data?.tree;
  const matches = domainMatchesSearch(domain, query) || Boolean(tree && unitTreeMatchesSearch(tree, query));
  // Has to stand above the early return below, since hooks must run in the same order on every
  // render.
  useOpenOnFind(matches ? query : '', setExpanded);

  // The search isn't over before its tree is there.
  if (!matches) return loading ? <span hidden data-scope-pending="" /> : null;
  return (
    <>
      <div className={TREE_ROW}>
        <TreeCaret
          expanded={expanded}
          onToggle={() => setExpanded(!expanded)}
          disabled={expanded && !loading && !error && !treeHasChildren(tree)}
        />
        <ScopeTreeLink to={domainPath(basePath, domain.id, '', grant)} title={domain.id}>
          <ScopeAvatar name={domain.name} size="xs" />
          <span className="truncate">{domain.name}</span>
        </ScopeTreeLink>
      </div>
      {expanded && (
        <div className={TREE_BRANCH}>
          {loading && <TreeLoading rows={3} />}
          {!data && error && <TreeReadError error={error} onRetry={refresh} />}
          {tree && (
            <UnitTreeBranch
              unit={tree}
              depth={0}
              scope={{ domainId: domain.id, query, grant, activeUnitId: active ? segmentAfter(pathname, 'unit') : '' }}
            />
          )}
        </div>
      )}
    </>
  );
}
