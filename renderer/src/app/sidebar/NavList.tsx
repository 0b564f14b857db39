import { ChevronRight } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { toggled } from '#page/components/toggled.ts';
import { activeGroupKey, itemActive, type NavGroup, type NavItem } from '../navigation.ts';
import { readOpenGroups, withActiveGroup, writeOpenGroups } from './openGroups.ts';
import { sidebarRow } from './sidebarStyles.ts';

export interface NavProps {
  groups: readonly NavGroup[];
  /** The path that the user is at, without its query string. */
  path: string;
  onNavigate: (path: string) => void;
}

/** The navigation of the unfolded sidebar. */
export function NavList({ groups, path, onNavigate }: NavProps) {
  const [open, toggle] = useOpenGroups(path);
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
              onToggle={() => toggle(group.labelKey)}
              onNavigate={onNavigate}
            />
          )}
        </li>
      ))}
    </ul>
  );
}

function useOpenGroups(path: string): [string[], (labelKey: string) => void] {
  const [open, setOpen] = useState(() => withActiveGroup(readOpenGroups(path), path));
  const [seenPath, setSeenPath] = useState(path);
  if (path !== seenPath) {
    setSeenPath(path);
    setOpen(withActiveGroup(open, path));
  }
  useEffect(() => writeOpenGroups(open), [open]);
  const toggle = (labelKey: string) => setOpen(now => toggled(now, labelKey));
  return [open, toggle];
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
      onClick={() => onNavigate(item.path)}
    >
      <item.icon className="size-5 shrink-0" />
      <span className="truncate">{t(item.labelKey)}</span>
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
  return (
    <li>
      <button
        type="button"
        aria-current={active ? 'page' : undefined}
        className={sidebarRow(active, cn('h-7', active && 'before:-left-[11px]'))}
        onClick={() => onNavigate(item.path)}
      >
        <span className="truncate">{t(item.labelKey)}</span>
      </button>
    </li>
  );
}
