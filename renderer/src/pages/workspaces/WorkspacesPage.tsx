import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useParams } from 'react-router';
import type { Workspace } from '#bridge/workspace.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useAuth } from '#page/app/context/AuthContext.tsx';
import { type ShellCrumb, useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { Alert } from '#page/components/Alert.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { workspaceDisplayName } from '#page/components/workspaceDisplayName.ts';
import { AddWorkspaceTile } from './AddWorkspaceTile.tsx';
import { WorkspaceCard } from './WorkspaceCard.tsx';
import { useStanding } from './useStanding.ts';
import { WorkspaceLoginDialog } from './WorkspaceLoginDialog.tsx';
import { WorkspaceTile } from './WorkspaceTile.tsx';

const LAUNCHER = '/workspaces';

/** The launcher: every workspace to enter, or one of them in detail. */
export function WorkspacesPage() {
  const { t } = useTranslation('common');
  const navigate = useNavigate();
  const { workspaceId } = useParams();
  const { workspaces, activeId, lastUsedId, isLoggedIn, remove, remoteLogout } = useWorkspace();
  const { enter, afterSignIn, enteringId, loginFor, setLoginFor, error, setError } = useEntering(workspaceId);
  const standing = useStanding();
  const [removing, setRemoving] = useState(false);

  const title = t('workspace.pageTitle');
  const shown = workspaces.find(({ id }) => id === workspaceId);
  const name = shown && workspaceDisplayName(shown, t);
  const crumbs: ShellCrumb[] = workspaceId ? [{ label: title, to: LAUNCHER }, name ?? t('state.error')] : [title];
  useShellBreadcrumb(crumbs);
  useTabMeta({ title: name ?? title, kind: title, fields: [] });

  const tell = (failure: unknown) => setError(errorMessage(failure) || t('state.error'));
  const logOut = async ({ id }: Workspace) => {
    setError('');
    // The new state arrives with the workspaces.
    await remoteLogout(id).catch(tell);
  };
  const removeShown = async ({ id }: Workspace) => {
    setError('');
    setRemoving(true);
    try {
      await remove(id);
      await navigate(LAUNCHER);
    } catch (failure) {
      tell(failure);
    }
    setRemoving(false);
  };
  return (
    <div className="flex min-h-0 flex-1 flex-col overflow-y-auto p-4">
      {error && (
        <Alert variant="destructive" className="mx-auto mb-4 max-w-5xl">
          {error}
        </Alert>
      )}
      {workspaceId && !shown && !removing && (
        <Alert variant="destructive" className="mx-auto max-w-5xl">
          {t('state.error')}
        </Alert>
      )}
      {shown && (
        <WorkspaceCard
          key={shown.id}
          workspace={shown}
          active={shown.id === activeId}
          loggedIn={isLoggedIn(shown.id)}
          onSwitch={() => void enter(shown)}
          onLogin={() => setLoginFor(shown)}
          onLogout={() => void logOut(shown)}
          onRemove={() => void removeShown(shown)}
        />
      )}
      {!workspaceId && (
        // A little above the middle, where it looks centred.
        <div className="my-auto w-full pb-12">
          <div className="mx-auto grid max-w-5xl grid-cols-[repeat(auto-fit,minmax(min(270px,100%),1fr))] gap-4">
            {workspaces.map(workspace => (
              <WorkspaceTile
                key={workspace.id}
                workspace={workspace}
                standing={workspace.id === activeId ? standing : undefined}
                recent={workspace.id === lastUsedId}
                loggedIn={isLoggedIn(workspace.id)}
                entering={enteringId && (enteringId === workspace.id ? 'this' : 'another')}
                onEnter={() => void enter(workspace)}
              />
            ))}
            <AddWorkspaceTile />
          </div>
        </div>
      )}
      <WorkspaceLoginDialog
        workspace={loginFor}
        onClose={() => setLoginFor(null)}
        onLoggedIn={() => loginFor && void afterSignIn(loginFor.id)}
      />
    </div>
  );
}

/** Enters a workspace. That restarts the page; a remote workspace may first need a sign-in in the browser. */
function useEntering(shownId: string | undefined) {
  const { t } = useTranslation('common');
  const navigate = useNavigate();
  const { activeId, isLoggedIn, switchTo } = useWorkspace();
  const { establish } = useAuth();
  const standing = useStanding();
  const [enteringId, setEnteringId] = useState('');
  const [loginFor, setLoginFor] = useState<Workspace | null>(null);
  // What went wrong with one workspace says nothing of the next.
  const [error, setError] = useKeyedState(shownId, '');

  const restartIn = async (id: string) => {
    setEnteringId(id);
    try {
      if (!(await switchTo(id))) setEnteringId('');
    } catch {
      setError(t('workspace.launcher.enterFailed'));
      setEnteringId('');
    }
  };
  const enter = async (workspace: Workspace) => {
    setError('');
    if (workspace.type === 'remote' && !isLoggedIn(workspace.id)) setLoginFor(workspace);
    // A remote workspace that was out of reach may be back: entering it establishes the session anew.
    else if (workspace.id === activeId && (workspace.type !== 'remote' || standing !== 'signed-out'))
      await navigate('/');
    else await restartIn(workspace.id);
  };
  const afterSignIn = async (id: string) => {
    if (id !== activeId) return restartIn(id);
    // No restart: that would lose what was typed in the workspace's other tabs.
    establish();
    await navigate('/');
  };
  return { enter, afterSignIn, enteringId, loginFor, setLoginFor, error, setError };
}
