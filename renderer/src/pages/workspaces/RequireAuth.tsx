import { Activity, type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuth } from '#page/app/context/AuthContext.tsx';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { Button } from '#page/components/Button.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { AttemptFailure } from './AttemptFailure.tsx';
import { PagesKeptContext } from './PagesKeptContext.ts';
import { RemoteSignIn } from './RemoteSignIn.tsx';
import { SharedRecovery } from './SharedRecovery.tsx';
import { StartupStatus } from './StartupStatus.tsx';
import { useAttempt } from './useAttempt.ts';
import { type Standing, useStanding } from './useStanding.ts';
import { useSwitchWorkspace } from './useSwitchWorkspace.ts';

/**
 * Shows its pages only with a session in the active workspace, else what keeps it from having one. Pages that the user has
 * begun to work in stay built meanwhile: an engine that ends takes no typed text with it.
 */
export function RequireAuth({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  const standing = useStanding();
  const ready = standing === 'ready';
  const [worker, setWorker] = useState<string>();
  if (ready && user && user.id !== worker) setWorker(user.id);
  return (
    <PagesKeptContext value={worker !== undefined}>
      {worker !== undefined && (
        <Activity key={worker} mode={ready ? 'visible' : 'hidden'}>
          {children}
        </Activity>
      )}
      {!ready && <Interim standing={standing} />}
    </PagesKeptContext>
  );
}

/** What keeps the pages from being shown, with the ways on. */
function Interim({ standing }: { standing: Standing }) {
  const { t } = useTranslation('common');
  const { bootstrapState, remoteAuthState, remoteProblem, sharedStatus } = useAuth();
  const { activeWorkspace, workspaces } = useWorkspace();
  const switchTo = useSwitchWorkspace();
  const account = bootstrapState?.status;

  if (standing === 'starting') {
    return (
      <StartupStatus workspace={activeWorkspace} shared={sharedStatus} signingIn={account === 'running'}>
        {activeWorkspace && <CancelStart />}
      </StartupStatus>
    );
  }
  if (standing === 'failed') {
    // A failure without words is still one.
    const error = account === 'error' ? bootstrapState?.errorMessage || t('state.error') : undefined;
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
  const others = workspaces.filter(({ id }) => id !== activeWorkspace?.id);
  if (activeWorkspace?.type === 'shared') {
    return <SharedRecovery workspace={activeWorkspace} status={sharedStatus} others={others} switchTo={switchTo} />;
  }
  if (activeWorkspace?.type === 'remote') {
    return (
      <RemoteSignIn
        workspace={activeWorkspace}
        reason={remoteAuthState}
        problem={remoteProblem}
        others={others}
        switchTo={switchTo}
      />
    );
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
