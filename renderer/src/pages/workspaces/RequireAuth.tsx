import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuth } from '#page/app/context/AuthContext.tsx';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { Button } from '#page/components/Button.tsx';
import { AttemptFailure } from './AttemptFailure.tsx';
import { WorkButton } from './ConnectionSettings.tsx';
import { RemoteSignIn } from './RemoteSignIn.tsx';
import { SharedRecovery } from './SharedRecovery.tsx';
import { StartupStatus } from './StartupStatus.tsx';
import { useAttempt } from './useAttempt.ts';
import { useLocalEngine } from './useLocalEngine.ts';
import { useSwitchWorkspace } from './useSwitchWorkspace.ts';

/** Shows its pages only with a session in the active workspace, else what keeps it from having one. */
export function RequireAuth({ children }: { children: ReactNode }) {
  const { t } = useTranslation('common');
  const { isAuthenticated, isLoading, bootstrapState, remoteAuthState, sharedStatus } = useAuth();
  const { activeWorkspace, workspaces } = useWorkspace();
  const switchTo = useSwitchWorkspace();
  const account = bootstrapState?.status;
  // It can end by itself long after it had started: nothing here works until it runs again.
  const engine = useLocalEngine();
  const localPhase = activeWorkspace?.type === 'local' ? engine?.phase : undefined;
  const hasStopped = localPhase === 'error';

  if (isLoading || account === 'waiting_engine' || account === 'running' || localPhase === 'starting') {
    return (
      <StartupStatus workspace={activeWorkspace} shared={sharedStatus} signingIn={account === 'running'}>
        {activeWorkspace && <CancelStart />}
      </StartupStatus>
    );
  }
  if (account === 'error' || hasStopped) {
    // A failure without words is still one.
    const error = bootstrapState?.errorMessage || (hasStopped ? undefined : t('state.error'));
    return (
      <StartupStatus workspace={activeWorkspace} error={error}>
        <div className="flex justify-end">
          <Button variant="outline" size="sm" onClick={() => switchTo('')}>
            {t('workspace.launcher.back')}
          </Button>
        </div>
      </StartupStatus>
    );
  }
  if (isAuthenticated) return children;

  const others = workspaces.filter(({ id }) => id !== activeWorkspace?.id);
  if (activeWorkspace?.type === 'shared') {
    return <SharedRecovery workspace={activeWorkspace} status={sharedStatus} others={others} switchTo={switchTo} />;
  }
  if (activeWorkspace?.type === 'remote') {
    return <RemoteSignIn workspace={activeWorkspace} reason={remoteAuthState} others={others} switchTo={switchTo} />;
  }
  return (
    // Late, because a lost session is usually replaced at once.
    <p
      role="alert"
      className="grid min-h-[calc(100dvh-80px)] place-items-center text-muted-foreground transition-opacity delay-200 duration-150 starting:opacity-0"
    >
      {t('auth.noSession')}
    </p>
  );
}

/** Ends the start and leads back to the launcher. */
function CancelStart() {
  const { t } = useTranslation('common');
  const { activeWorkspace, switchTo } = useWorkspace();
  const { busy, failed, attempt } = useAttempt(async () => {
    if (activeWorkspace?.type === 'shared') await window.qan.workspace.sharedCancel(activeWorkspace.id);
    await switchTo('');
  });
  return (
    <div className="flex flex-col items-end">
      <WorkButton variant="outline" size="sm" disabled={busy} working={busy} onClick={attempt}>
        {t('action.cancel')}
      </WorkButton>
      {failed && <AttemptFailure />}
    </div>
  );
}
