/*
 * Draws an organisation's cost centres as nested rows. `UnitTreeBranch` lists the children of a
 * unit and then its mounts; each child is a `UnitTreeNode`, which draws a branch of its own when
 * unfolded, and so on down. The scope object goes through all levels unchanged, while depth grows
 * by one per level and colours are counted anew in each branch. Every row filters itself by the
 * query, and only the fold state is kept per row.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Unit } from '#page/api/organisationCalls.ts';
import { cn } from '#page/components/classNames.ts';
import { domainPath } from '#page/components/scopePaths.ts';
import { useBillsScopeDrawer } from '#page/components/BillsScopeDrawerContext.ts';
import { mountMatchesSearch, unitTreeMatchesSearch } from './scopeSearch.ts';
import { ScopeTreeLink } from './ScopeTreeLink.tsx';
import { TreeCaret } from '#page/components/tree/TreeCaret.tsx';
import { TREE_BRANCH, TREE_ROW } from '#page/components/tree/treeRow.ts';
import { unitDotColor } from './unitColors.ts';
import { findUnit, treeHasChildren } from './unitTree.ts';
import { useOpenOnFind } from './useOpenOnFind.ts';

/** What all rows of one organisation's tree share. */
export interface UnitTreeScope {
  /**
   * The organisation whose tree is drawn. Links to mounted cost centres use it too, so these open
   * within this organisation and not their own.
   */
  domainId: string;
  /** Normalised. */
  query: string;
  /**
   * Goes into each link, so that the scope opens under the same grant as the tree.
   */
  grant?: string | undefined;
  /** The cost centre on show, if any. */
  activeUnitId: string;
}

/** The cost centres below another one, or below the organisation itself. */
export function UnitTreeBranch({ unit, depth, scope }: { unit: Unit; depth: number; scope: UnitTreeScope }) {
  const children = unit.children ?? [];
  // Mounts go on counting where the children end: with three children and one mount the colour
  // indexes are 0, 1, 2 and 3.
  return (
    <>
      {children.map((child, index) => (
        <UnitTreeNode key={child.id} unit={child} depth={depth} colorIndex={index} scope={scope} />
      ))}
      {unit.mounts?.map((mount, index) => (
        <UnitTreeMountNode key={mount.id} unit={mount} colorIndex={children.length + index} scope={scope} />
      ))}
    </>
  );
}

interface UnitTreeNodeProps {
  unit: Unit;
  /**
   * Zero for the units directly below the organisation.
   */
  depth: number;
  colorIndex: number;
  scope: UnitTreeScope;
}

export function UnitTreeNode({ unit, depth, colorIndex, scope }: UnitTreeNodeProps) {
  const { query, activeUnitId } = scope;
  // The unit on show doesn't lead to itself: the rows above it unfold so that it can be seen, but
  // its own need not.
  const leadsToActive = unit.id !== activeUnitId && findUnit(unit, activeUnitId) !== undefined;
  // Evaluated at mount only. Units at depth 0 start unfolded, so two levels show at first, and
  // deeper ones unfold only on the way to the active unit.
  const [expanded, setExpanded] = useState(depth === 0 || leadsToActive);
  useOpenOnFind(query, setExpanded);
  // Comes after the hooks, which must run on every render. The row stays mounted while it is
  // filtered out, so its fold state outlives the search.
  if (!unitTreeMatchesSearch(unit, query)) return null;
  // Rows with nothing below get a blank of the caret's width instead, which keeps the names
  // aligned.
  const foldable = treeHasChildren(unit);
  return (
    <>
      <div className={TREE_ROW}>
        {foldable ? (
          <TreeCaret expanded={expanded} onToggle={() => setExpanded(!expanded)} />
        ) : (
          <span className="w-6 shrink-0" />
        )}
        <UnitLink unit={unit} colorIndex={colorIndex} scope={scope} />
      </div>
      {foldable && expanded && (
        <div className={TREE_BRANCH}>
          <UnitTreeBranch unit={unit} depth={depth + 1} scope={scope} />
        </div>
      )}
    </>
  );
}

/** A cost centre of another organisation, mounted here. */
export function UnitTreeMountNode({ unit, colorIndex, scope }: Omit<UnitTreeNodeProps, 'depth'>) {
  // A mount is a leaf here: only its own names and id are searched, and nothing below it is drawn.
  if (!mountMatchesSearch(unit, scope.query)) return null;
  return (
    <div className={TREE_ROW}>
      <span className="w-6 shrink-0" />
      <UnitLink unit={unit} colorIndex={colorIndex} scope={scope} mounted />
    </div>
  );
}

function UnitLink({ unit, colorIndex, scope, mounted }: Omit<UnitTreeNodeProps, 'depth'> & { mounted?: boolean }) {
  const { t } = useTranslation('bills');
  const { basePath } = useBillsScopeDrawer();
  return (
    <ScopeTreeLink to={domainPath(basePath, scope.domainId, unit.id, scope.grant)} title={unit.fullName}>
      <UnitTreeDot colorIndex={colorIndex} mounted={mounted} />
      <span className="truncate">{unit.shortName || t('allocation.mountBrokenName')}</span>
    </ScopeTreeLink>
  );
}

/**
 * The dot is hidden from screen readers, so the dashed ring tells of a mount by sight alone.
 */
export function UnitTreeDot({ colorIndex, mounted = false }: { colorIndex: number; mounted?: boolean | undefined }) {
  return (
    <span
      aria-hidden
      className={cn(
        'grid size-4 shrink-0 place-items-center rounded-full',
        mounted && 'border border-dashed border-muted-foreground',
      )}
    >
      <span className="size-[7px] rounded-full" style={{ background: unitDotColor(colorIndex) }} />
    </span>
  );
}
