/*
 * Shows one workspace with its heading, its buttons and what belongs to its type: an editor for a
 * shared one, a meta panel with the editor inside for a remote one, a meta panel and logs for the
 * local one. The editors report through keepBusy, and the card passes that state on to Actions as
 * blocked. Actions asks before it logs out or removes, then calls the handlers from the props,
 * which do the work.
 */
import { ExternalLink, LogIn, LogOut, Trash2 } from 'lucide-react';
import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Workspace } from '#bridge/workspace.ts';
import { Button } from '#page/components/Button.tsx';
import { useConfirm } from '#page/components/useConfirm.tsx';
import { workspaceDisplayName } from '#page/components/workspaceDisplayName.ts';
import { WorkspaceLogo } from '#page/components/WorkspaceLogo.tsx';
import { CurrentPill } from './CurrentPill.tsx';
import { LocalWorkspaceLogs } from './LocalWorkspaceLogs.tsx';
import { RemoteWorkspaceEditor } from './RemoteWorkspaceEditor.tsx';
import { SharedWorkspaceEditor } from './SharedWorkspaceEditor.tsx';
import { WorkspaceMetaPanel } from './WorkspaceMetaPanel.tsx';

/**
 * Translation keys, not texts. A new workspace type without an entry here doesn't compile.
 */
const KIND_LABELS: Record<Workspace['type'], string> = {
  local: 'workspace.localEngine',
  remote: 'workspace.custom',
  shared: 'workspace.sharedBadge',
};

interface WorkspaceCardProps {
  workspace: Workspace;
  /**
   * The active workspace shows a pill in place of the button that switches to it.
   */
  active: boolean;
  /**
   * Decides between login and logout, which only a remote workspace offers.
   */
  loggedIn: boolean;
  onSwitch: () => void;
  onLogin: () => void;
  onLogout: () => void;
  onRemove: () => void;
}

/** One workspace in detail. */
export function WorkspaceCard(props: WorkspaceCardProps) {
  const { t } = useTranslation('common');
  const { workspace, active, loggedIn, onLogin } = props;
  const { type } = workspace;
  // The editor works, or holds what isn't saved: leaving would lose it.
  const [savingConnection, setSavingConnection] = useState(false);
  // Stays the same function across renders, so an editor that depends on it in an effect isn't set
  // off by the card drawing itself anew.
  const keepBusy = useCallback((busy: boolean) => setSavingConnection(busy), []);
  const name = workspaceDisplayName(workspace, t);
  const meta = { workspace, active, loggedIn, onLogin };
  return (
    <div className="mx-auto w-full max-w-5xl">
      <header className="mb-4 flex flex-wrap items-center gap-x-4 gap-y-3">
        <div className="flex min-w-48 flex-1 items-center gap-3">
          <WorkspaceLogo workspace={workspace} className="size-9" />
          <div className="min-w-0">
            <h2 title={name} className="truncate text-lg leading-6 font-semibold tracking-[-0.01em]">
              {name}
            </h2>
            <p className="text-caption text-muted-foreground">{t(KIND_LABELS[type])}</p>
          </div>
        </div>
        <Actions {...props} blocked={savingConnection} />
      </header>
      <div className="grid gap-3">
        {type === 'shared' && <SharedWorkspaceEditor workspace={workspace} onBusyChange={keepBusy} />}
        {type === 'remote' && (
          <WorkspaceMetaPanel
            {...meta}
            settingsRows={<RemoteWorkspaceEditor workspace={workspace} onBusyChange={keepBusy} />}
          />
        )}
        {type === 'local' && (
          <>
            <WorkspaceMetaPanel {...meta} />
            <LocalWorkspaceLogs />
          </>
        )}
      </div>
    </div>
  );
}

/**
 * While blocked, switching, logging out and removing are disabled. Login and the web console stay
 * usable; the console opens in a window of its own, so the card and its draft remain.
 */
function Actions({
  workspace,
  active,
  loggedIn,
  blocked,
  onSwitch,
  onLogin,
  onLogout,
  onRemove,
}: WorkspaceCardProps & { blocked: boolean }) {
  const { t } = useTranslation('common');
  const confirm = useConfirm();
  const { type, consoleUrl } = workspace;
  // Console, login and logout are for remote workspaces alone, and removal is for remote and
  // shared ones. The local workspace is left with the pill or the button to use it.
  const remote = type === 'remote';

  // The title serves as the confirm button's label too, so question and button use the same words.
  // Unless the user confirms, onLogout isn't called.
  const logout = async () => {
    const title = t('workspace.logout');
    if (await confirm({ title, description: t('workspace.logoutDescription'), confirmLabel: title })) onLogout();
  };
  const remove = async () => {
    const title = t('workspace.remove');
    // Two texts are enough: the local workspace has no remove button, so what isn't remote here is
    // shared.
    const description = t(remote ? 'workspace.removeDescription' : 'workspace.sharedRemoveConfirm');
    // Unlike the logout, this question is marked as dangerous. The card only reports the confirmed
    // wish through onRemove.
    if (await confirm({ title, description, confirmLabel: title, danger: true })) onRemove();
  };
  return (
    <fieldset aria-label={t('workspace.details')} className="flex flex-wrap items-center gap-2">
      {active ? (
        <CurrentPill>{t('workspace.active')}</CurrentPill>
      ) : (
        <Button variant="emphasis" size="sm" disabled={blocked} onClick={onSwitch}>
          {t('workspace.use')}
        </Button>
      )}
      {remote && consoleUrl && (
        <Button
          variant="outline"
          size="sm"
          title={t('workspace.openWebConsole')}
          onClick={() => window.open(consoleUrl, '_blank', 'noopener')}
        >
          <ExternalLink aria-hidden />
          {t('workspace.console')}
        </Button>
      )}
      {remote && !loggedIn && (
        <Button variant={active ? 'emphasis' : 'outline'} size="sm" onClick={onLogin}>
          <LogIn aria-hidden />
          {t('workspace.login')}
        </Button>
      )}
      {type !== 'local' && <span aria-hidden className="mx-1 h-4 w-px bg-border" />}
      {remote && loggedIn && (
        <Button variant="ghost" size="sm" disabled={blocked} onClick={() => void logout()}>
          <LogOut aria-hidden />
          {t('workspace.logout')}
        </Button>
      )}
      {type !== 'local' && (
        <Button
          variant="ghost"
          size="sm"
          className="text-destructive hover:bg-destructive/10 hover:text-destructive"
          disabled={blocked}
          onClick={() => void remove()}
        >
          <Trash2 aria-hidden />
          {t('workspace.remove')}
        </Button>
      )}
    </fieldset>
  );
}
