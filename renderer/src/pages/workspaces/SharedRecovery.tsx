/*
 * Draws the screen for a shared workspace that can't be entered: what went wrong, the start-up
 * log, a retry and the other workspaces. The status's error code picks the message and decides
 * whether a password is asked for. Submitting the form hands the retry to the bridge and then
 * resumes; the back button and the list below the form both leave through switchTo.
 */
import { HardDrive, RotateCw, TriangleAlert } from 'lucide-react';
import { type SubmitEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SharedEngineStatus, Workspace } from '#bridge/workspace.ts';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { Input } from '#page/components/Input.tsx';
import { AttemptFailure } from './AttemptFailure.tsx';
import { useResume } from './PagesKeptContext.ts';
import { StartupLogs } from './StartupLogs.tsx';
import { SwitchList } from './SwitchList.tsx';
import { useAttempt } from './useAttempt.ts';
import { WindowScreen } from './WindowScreen.tsx';

/** What the host's codes say; any other error is a text of its own. */
export const SHARED_ERROR_KEYS: Partial<Record<string, string>> = {
  missingDbPassword: 'auth.sharedMissingDbPassword',
  passwordChanged: 'auth.sharedPasswordChanged',
  notShared: 'auth.sharedEngineFailed',
  missingIdentity: 'auth.sharedEngineFailed',
};

interface SharedRecoveryProps {
  workspace: Workspace;
  /**
   * May be null: the general engine failure is shown then, and no password is asked for.
   */
  status: SharedEngineStatus | null;
  /**
   * May hold the local workspace; it is filtered out by its id before the list is drawn.
   */
  others: Workspace[];
  switchTo: (id: string) => void;
}

/** The ways on from a shared workspace whose engine has failed, or runs without a session. */
export function SharedRecovery({ workspace, status, others, switchTo }: SharedRecoveryProps) {
  const { t } = useTranslation('common');
  const [password, setPassword] = useState('');
  const code = status?.error ?? '';
  // Undefined for a code outside the table. Such a code is shown as it came, below the general
  // message and with a hint; a code in the table shows only its translated message.
  const known = SHARED_ERROR_KEYS[code];
  const needsPassword = code === 'passwordChanged';
  // The phase outranks the code: once the engine is 'ready', what failed is the session, so even
  // 'missingDbPassword' gives auth.sharedSessionFailed here.
  const message = status?.phase === 'ready' ? 'auth.sharedSessionFailed' : (known ?? 'auth.sharedEngineFailed');

  const resume = useResume();
  // A rejected retry leaves this function before resume is reached, so nothing resumes on a failed
  // attempt.
  const { busy, failed, attempt } = useAttempt(async () => {
    // What was typed stays in the state when the code changes. It is sent only while the code is
    // 'passwordChanged'; for other codes undefined goes out instead.
    await window.qan.workspace.sharedRetry(workspace.id, needsPassword ? password : undefined);
    resume();
  });
  const submit = (event: SubmitEvent) => {
    // Without this the browser would submit the form by itself and load the page anew.
    event.preventDefault();
    attempt();
  };
  return (
    <WindowScreen>
      <section className="w-full max-w-[480px] rounded-card border border-border bg-card">
        <form className="px-6 pt-6 pb-5" onSubmit={submit}>
          <TriangleAlert aria-hidden className="size-6 text-warning" />
          <h1 className="mt-3 text-base leading-6 font-semibold wrap-anywhere">
            {t('auth.sharedFailed', { name: workspace.name })}
          </h1>
          <p role="alert" className="mt-1 text-muted-foreground">
            {t(message)}
          </p>
          {code && !known && (
            <>
              <p className="mt-3 rounded-control bg-foreground/4 px-3 py-2 font-mono text-caption break-all select-text">
                {code}
              </p>
              <p className="mt-2 text-caption text-muted-foreground">{t('auth.sharedCheckHint')}</p>
            </>
          )}
          <div className="mt-3">
            <StartupLogs engineId={workspace.id} failed />
          </div>
          {needsPassword && (
            <Input
              type="password"
              autoComplete="off"
              className="mt-3"
              aria-label={t('auth.sharedPasswordPlaceholder')}
              placeholder={t('auth.sharedPasswordPlaceholder')}
              value={password}
              onChange={event => setPassword(event.target.value)}
            />
          )}
          <div className="mt-4 flex flex-wrap gap-2">
            <Button type="submit" disabled={busy || (needsPassword && !password)}>
              <RotateCw aria-hidden className={cn(busy && 'motion-safe:animate-spin')} />
              {t(needsPassword ? 'auth.sharedLogin' : 'auth.sharedRetry')}
            </Button>
            <Button variant="outline" onClick={() => switchTo('')}>
              <HardDrive aria-hidden />
              {t('workspace.launcher.back')}
            </Button>
          </div>
          {failed && <AttemptFailure />}
        </form>
        <SwitchList workspaces={others.filter(({ id }) => id !== LOCAL_WORKSPACE_ID)} onSwitch={switchTo} />
      </section>
    </WindowScreen>
  );
}
