/*
 * Shows the active workspace as a button and opens a menu with one row per workspace in the
 * context, followed by an entry for managing them. A chosen row hands its id up to enter, which
 * asks the context to switch and falls back to the launcher's page on failure. The button draws on
 * the context as well as on its prop, whereas a row describes the workspace it is given.
 */
import { Check, ChevronsUpDown, Lock, Settings } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { Workspace } from '#bridge/workspace.ts';
import { isWorkspaceReadOnly } from '#common/workspaceRules.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import { QanMark } from '#page/components/QanMark.tsx';
import { workspaceDisplayName } from '#page/components/workspaceDisplayName.ts';
import { WorkspaceLogo } from '#page/components/WorkspaceLogo.tsx';
import { useStanding } from '#page/pages/workspaces/useStanding.ts';
import { usePanes } from '../context/PanesContext.tsx';
import { useWorkspace } from '../context/WorkspaceContext.tsx';

/** Names the active workspace and leads to the others. */
export function WorkspaceSwitcher({ workspace }: { workspace: Workspace }) {
  const { t } = useTranslation('common');
  const { navigateFocused } = usePanes();
  const { workspaces, activeId, switchTo } = useWorkspace();
  // Choosing the active workspace again does nothing. For another one, a rejected switch leads the
  // focused tab to '/workspaces'; on success nothing is navigated here.
  const enter = (id: string) => {
    // The launcher can say what is wrong and offers the way on.
    if (id !== activeId) switchTo(id).catch(() => navigateFocused('/workspaces'));
  };
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <SwitcherButton workspace={workspace} />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="w-60 max-w-[calc(100vw-16px)]">
        {workspaces.map(each => (
          <WorkspaceRow key={each.id} workspace={each} active={each.id === activeId} onEnter={enter} />
        ))}
        <DropdownMenuSeparator />
        <DropdownMenuItem onSelect={() => navigateFocused('/workspaces')}>
          <span className="grid size-7 place-items-center">
            <Settings aria-hidden />
          </span>
          {t('workspace.manage', 'Manage workspaces')}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * The props beyond workspace come from DropdownMenuTrigger, which with asChild puts its handlers
 * and state on its child. They must reach the button, or it would neither open the menu nor get
 * the data-state that its open style looks for. Being spread last, they win over the attributes
 * written before them.
 */
function SwitcherButton({ workspace, ...props }: { workspace: Workspace }) {
  const { t } = useTranslation('common');
  // The standing and the read-only flag are not derived from the prop but belong to the active
  // workspace, so this button must be given that one. Any standing but 'ready' mutes the dot.
  const works = useStanding() === 'ready';
  const { activeReadOnly } = useWorkspace();
  // All three texts are built first, then the type picks one. A remote workspace shows its
  // address, or nothing when it has none.
  const place = {
    local: t('workspace.localEngine'),
    remote: workspace.baseUrl ?? '',
    shared: t('workspace.sharedBadge'),
  }[workspace.type];
  return (
    <button
      type="button"
      title={workspace.baseUrl}
      className="flex h-11 w-full items-center gap-2.5 rounded-control px-2 text-left hover:bg-selected/60 focus-visible:-outline-offset-2 data-[state=open]:bg-selected"
      {...props}
    >
      <span className="relative">
        <QanMark />
        <span
          className={cn(
            'absolute -right-0.5 -bottom-0.5 size-2 rounded-full ring-2 ring-shell',
            works ? 'bg-success' : 'bg-muted-foreground',
          )}
        />
      </span>
      <span className="min-w-0 flex-1">
        <span className="block truncate leading-4 font-semibold">{workspaceDisplayName(workspace, t)}</span>
        {/* One line high: an address that doesn't fit beside the badge goes to the next one, out of sight. */}
        <span className="flex h-[15px] flex-wrap gap-x-1.5 overflow-hidden text-[11px] leading-[15px] text-muted-on-shell">
          {activeReadOnly && (
            <Badge variant="warning" title={t('readonly.badge')} className="h-[15px] px-1.5">
              <Lock aria-hidden />
              {t('readonly.badge')}
            </Badge>
          )}
          <span className="max-w-full truncate">{place}</span>
        </span>
      </span>
      <ChevronsUpDown aria-hidden className="-mr-1 size-3.5 shrink-0 text-muted-on-shell" />
    </button>
  );
}

interface WorkspaceRowProps {
  workspace: Workspace;
  active: boolean;
  onEnter: (id: string) => void;
}

/**
 * The role and aria-checked present the rows as a choice of one, so the check mark can be hidden
 * as mere decoration. The lock carries a meaning that no text in the row repeats, so it has a
 * label and stays exposed.
 */
function WorkspaceRow({ workspace, active, onEnter }: WorkspaceRowProps) {
  const { t } = useTranslation('common');
  // Also serves as textValue, so that typing in the open menu matches the name and not the engine
  // line below it.
  const name = workspaceDisplayName(workspace, t);
  return (
    <DropdownMenuItem
      role="menuitemradio"
      aria-checked={active}
      textValue={name}
      className={cn('min-h-10', active && 'bg-selected')}
      onSelect={() => onEnter(workspace.id)}
    >
      <WorkspaceLogo workspace={workspace} className="size-7!" />
      <span className="min-w-0 flex-1">
        <span title={name} className="block truncate">
          {name}
        </span>
        {workspace.type === 'local' && (
          <span className="block text-[11px] leading-[15px] text-muted-on-shell">{t('workspace.localEngine')}</span>
        )}
      </span>
      {isWorkspaceReadOnly(workspace) && (
        <Lock aria-hidden={false} aria-label={t('readonly.badge')} className="size-3.5! text-muted-foreground" />
      )}
      {active && <Check aria-hidden className="text-brand" />}
    </DropdownMenuItem>
  );
}
