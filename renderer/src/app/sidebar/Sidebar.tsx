/*
 * Lays out the column beside the pages: the workspace or the app's name on top, the navigation in
 * the middle, and the update notice, the width toggle and the user's row at the foot. The focused
 * path is handed to the navigation, while workspace and session together decide which groups it
 * lists. Pointer, focus and click events of the whole column are handled on one inner element,
 * which finds the entry by its data-path attribute. A plain click passes on to the entry, while
 * one that asks for a tab is taken over here.
 */
import { PanelLeft } from 'lucide-react';
import type { MouseEvent, SyntheticEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { QanMark } from '#page/components/QanMark.tsx';
import { TooltipProvider } from '#page/components/Tooltip.tsx';
import { useAuth } from '../context/AuthContext.tsx';
import { usePanes } from '../context/PanesContext.tsx';
import { useWorkspace } from '../context/WorkspaceContext.tsx';
import { NAV_GROUPS, NAV_GROUPS_OUTSIDE } from '../navigation.ts';
import { loadAhead } from '../routes.tsx';
import { UpdateNotice } from '../updates/UpdateNotice.tsx';
import { wantsTab } from '../wantsTab.ts';
import { showUpdates } from '../updates/updatesSignal.ts';
import { UserRow } from './UserRow.tsx';
import { NavList } from './NavList.tsx';
import { RailGroup } from './RailGroup.tsx';
import { useSidebar } from './SidebarContext.tsx';
import { useOpenGroups } from './useOpenGroups.ts';
import { WorkspaceSwitcher } from './WorkspaceSwitcher.tsx';

/**
 * The target may be an icon or a label inside an entry, so the search goes up to the nearest
 * element with data-path. Without such an element the result is undefined, which openAsTab checks
 * and prepare passes on as it is.
 */
const pathOfEntry = ({ target }: SyntheticEvent) =>
  (target as Element).closest<HTMLElement>('[data-path]')?.dataset['path'];

/** Where the user is and can go. Every entry leads the focused tab there, or opens one. */
export function Sidebar({ onOpenSettings }: { onOpenSettings: () => void }) {
  const { t } = useTranslation('common');
  const { state } = useSidebar();
  const { focusedActivePath, focusedGroupId, navigateFocused, openTab } = usePanes();
  const { activeWorkspace } = useWorkspace();
  const { isAuthenticated, isLoading } = useAuth();
  const collapsed = state === 'collapsed';
  // While the session is on its way the list is already the one that comes with it.
  const groups = activeWorkspace && (isAuthenticated || isLoading) ? NAV_GROUPS : NAV_GROUPS_OUTSIDE;
  // The query is cut off, so '/data?tab=2' becomes '/data', and a change of the query alone
  // doesn't count as a new path for useOpenGroups. Splitting at '?' gives at least one part, hence
  // the assertion.
  const nav = { path: focusedActivePath.split('?')[0]!, onNavigate: navigateFocused };
  // Called in both widths though only NavList uses the result: hooks must run in the same order on
  // each render, and this way collapsing the sidebar doesn't lose what is open.
  const [open, toggle] = useOpenGroups(nav.path);
  // Whoever points at an entry is about to open it.
  const prepare = (event: SyntheticEvent) => loadAhead(pathOfEntry(event));
  // Runs in the capture phase, before the entry's own handler. Stopping the event there keeps the
  // entry from also leading the focused tab away; when there is no path or wantsTab says no, the
  // event goes on untouched. It is bound to click and auxclick, since browsers report the middle
  // button through the latter.
  const openAsTab = (event: MouseEvent) => {
    const path = pathOfEntry(event);
    if (!path || !wantsTab(event)) return;
    event.stopPropagation();
    openTab(focusedGroupId, path);
  };
  return (
    <aside
      data-state={state}
      className={cn(
        'app-no-drag shrink-0 overflow-hidden border-r border-border bg-shell transition-[width] duration-200 ease-linear',
        collapsed ? 'w-12' : 'w-(--sidebar)',
      )}
    >
      {/* As wide as it will be, so that nothing wraps on the way. */}
      <div
        onPointerOver={prepare}
        onFocus={prepare}
        onClickCapture={openAsTab}
        onAuxClickCapture={openAsTab}
        // Otherwise the middle button would begin to scroll the list.
        onMouseDownCapture={event => event.button === 1 && event.preventDefault()}
        className={cn('flex h-full flex-col', collapsed ? 'w-[47px] items-center' : 'w-[calc(var(--sidebar)-1px)]')}
      >
        <div className={cn('flex h-[46px] shrink-0 items-center', !collapsed && 'px-2')}>
          {collapsed && <QanMark />}
          {!collapsed && activeWorkspace && <WorkspaceSwitcher workspace={activeWorkspace} />}
          {!collapsed && !activeWorkspace && (
            <span className="flex items-center gap-2.5 px-2 text-title font-semibold">
              <QanMark />
              {t('app.name')}
            </span>
          )}
        </div>
        <nav
          aria-label={t('nav:section')}
          className={cn(
            'min-h-0 w-full flex-1 py-1.5 pl-2',
            // The scrollbar has the right margin for itself, so that it takes nothing from the entries.
            collapsed
              ? 'overflow-hidden pr-2'
              : 'overflow-x-hidden overflow-y-auto [scrollbar-gutter:stable] [&::-webkit-scrollbar]:w-2 [&::-webkit-scrollbar-thumb]:border-2',
          )}
        >
          {collapsed ? (
            <TooltipProvider delayDuration={200}>
              {groups.map(group => (
                <RailGroup key={group.labelKey} group={group} {...nav} />
              ))}
            </TooltipProvider>
          ) : (
            <NavList groups={groups} open={open} onToggle={toggle} {...nav} />
          )}
        </nav>
        <div className="w-full shrink-0 border-t border-border px-2">
          <UpdateNotice onOpen={() => showUpdates(onOpenSettings)} />
          <div className={cn('-mx-2 border-b border-border px-2', collapsed && 'flex justify-center')}>
            <SidebarTrigger />
          </div>
          <div className={cn(collapsed && 'flex justify-center')}>
            <UserRow onOpenSettings={onOpenSettings} />
          </div>
        </div>
      </div>
    </aside>
  );
}

/**
 * The text is the same in both widths. toggleSidebar comes from the context, so the button must
 * stay below a SidebarProvider.
 */
function SidebarTrigger() {
  const { t } = useTranslation('nav');
  const { toggleSidebar } = useSidebar();
  return (
    <button
      type="button"
      aria-label={t('collapse')}
      title={t('collapse')}
      className="my-[3px] ml-0.5 grid size-7 place-items-center rounded-control text-muted-on-shell hover:bg-selected hover:text-foreground"
      onClick={toggleSidebar}
    >
      <PanelLeft aria-hidden className="size-4" />
    </button>
  );
}
