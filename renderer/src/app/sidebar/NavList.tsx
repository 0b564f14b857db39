/*
 * Draws the unfolded sidebar's navigation as a list of groups. A group with a single item becomes
 * a plain button, and any other a title that folds and unfolds its items. Nothing is stored here:
 * the current path decides what is marked, the open list decides what is unfolded, and clicks go
 * back to the parent through onToggle and onNavigate.
 */
import { ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { activeGroupKey, itemActive, type NavGroup, type NavItem } from '../navigation.ts';
import { sidebarRow } from './sidebarStyles.ts';

export interface NavProps {
  groups: readonly NavGroup[];
  /** The path that the user is at, without its query string. */
  path: string;
  /**
   * Gets the path alone, not the click event, so a held modifier key isn't visible to it. The item
   * buttons also carry the path in data-path.
   */
  onNavigate: (path: string) => void;
}

interface NavListProps extends NavProps {
  /** The titles of the unfolded groups. */
  open: readonly string[];
  /**
   * Takes the group's labelKey, the same value that open holds and that keys the list, so label
   * keys must be unique among the groups.
   */
  onToggle: (labelKey: string) => void;
}

/** The navigation of the unfolded sidebar. */
export function NavList({ groups, path, open, onToggle, onNavigate }: NavListProps) {
  // The test is for exactly one item. A group with one item shows that item's label and icon, and
  // its own title doesn't appear.
  return (
    <ul>
      {groups.map(group => (
        <li key={group.labelKey}>
          {group.items.length === 1 ? (
            <TopItem item={group.items[0]} active={itemActive(path, group.items[0].path)} onNavigate={onNavigate} />
          ) : (
            <FoldableGroup
              group={group}
              path={path}
              open={open.includes(group.labelKey)}
              onToggle={() => onToggle(group.labelKey)}
              onNavigate={onNavigate}
            />
          )}
        </li>
      ))}
    </ul>
  );
}

interface ItemProps {
  item: NavItem;
  active: boolean;
  onNavigate: (path: string) => void;
}

function TopItem({ item, active, onNavigate }: ItemProps) {
  const { t } = useTranslation();
  return (
    <button
      type="button"
      aria-current={active ? 'page' : undefined}
      className={sidebarRow(active)}
      data-path={item.path}
      onClick={() => onNavigate(item.path)}
    >
      <item.icon className="size-5 shrink-0" />
      <span className="truncate" title={t(item.labelKey)}>
        {t(item.labelKey)}
      </span>
    </button>
  );
}

function FoldableGroup({
  group,
  path,
  open,
  onToggle,
  onNavigate,
}: Omit<NavProps, 'groups'> & { group: NavGroup; open: boolean; onToggle: () => void }) {
  const { t } = useTranslation();
  // Folded, the title shows where the user is; unfolded, the item does.
  const marked = !open && activeGroupKey(path) === group.labelKey;
  // The items stay mounted while folded, so that the grid row can animate between 0fr and 1fr; the
  // inner overflow-hidden clips them as it shrinks. Because they are still in the DOM, inert is
  // needed to keep them out of the tab order and away from clicks.
  return (
    <>
      <button type="button" aria-expanded={open} className={sidebarRow(marked)} onClick={onToggle}>
        <span className="grid size-5 shrink-0 place-items-center">
          {group.icon && <group.icon className="size-4" />}
        </span>
        <span className="flex-1 truncate">{t(group.labelKey)}</span>
        <ChevronRight
          aria-hidden
          className={cn('size-4 shrink-0 transition-transform duration-200', open && 'rotate-90')}
        />
      </button>
      <div
        inert={!open}
        className={cn(
          'grid transition-[grid-template-rows] duration-200',
          open ? 'grid-rows-[1fr]' : 'grid-rows-[0fr]',
        )}
      >
        <div className="overflow-hidden">
          <ul className="mb-1 ml-[17px] border-l border-border pl-2.5">
            {group.items.map(item => (
              <NestedItem key={item.path} item={item} active={itemActive(path, item.path)} onNavigate={onNavigate} />
            ))}
          </ul>
        </div>
      </div>
    </>
  );
}

function NestedItem({ item, active, onNavigate }: ItemProps) {
  const { t } = useTranslation();
  // The negative offset moves the active row's before element to the left, out of the indented
  // list and towards its border line. It belongs with the list's margin and padding above, so
  // change them together.
  return (
    <li>
      <button
        type="button"
        aria-current={active ? 'page' : undefined}
        className={sidebarRow(active, cn('h-7 pr-1', active && 'before:-left-[11px]'))}
        data-path={item.path}
        onClick={() => onNavigate(item.path)}
      >
        <span className="truncate" title={t(item.labelKey)}>
          {t(item.labelKey)}
        </span>
      </button>
    </li>
  );
}
