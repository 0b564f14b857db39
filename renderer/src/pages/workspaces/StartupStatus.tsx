/*
 * Shows how far a start-up has come: the stages, a status line, the time elapsed and, once there
 * is a workspace, its log or connection beside them. StartupStatus adds the local engine's state
 * to its props and has startupProgress derive stages, current stage and failure from them. A
 * failure changes the whole screen: the clock goes, the current stage is marked as failed, the
 * failure text appears, and a retry is offered if the workspace is local or there is none.
 */
import { Check, RotateCw, X } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { useLocalEngine } from '#page/app/context/useLocalEngine.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { QanMark } from '#page/components/QanMark.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { workspaceDisplayName } from '#page/components/workspaceDisplayName.ts';
import { AttemptFailure } from './AttemptFailure.tsx';
import { ConnectionPanel } from './ConnectionPanel.tsx';
import { useResume } from './PagesKeptContext.ts';
import { StartupLogs, StartupLogsPanel } from './StartupLogs.tsx';
import { formatElapsed, type StartupInputs, type StartupProgress, startupProgress } from './startupStages.ts';
import { useAttempt } from './useAttempt.ts';
import { WindowScreen } from './WindowScreen.tsx';

/**
 * The local engine's state is left out because the component reads it from useLocalEngine itself.
 */
interface StartupStatusProps extends Omit<StartupInputs, 'local'> {
  /** Buttons that lead away. */
  children?: ReactNode;
}

/** How far the workspace has come, for as long as it can't be worked in yet. */
export function StartupStatus({ children, ...inputs }: StartupStatusProps) {
  const { t } = useTranslation('common');
  const { workspace, shared } = inputs;
  const local = useLocalEngine();
  const progress = startupProgress({ ...inputs, local });
  const { failure, waitsForLock } = progress;
  // Compared with undefined rather than tested for truth, so that a failure with an empty text
  // still counts as one.
  const failed = failure !== undefined;
  // Only a shared workspace counts its attempts. Everything else, and a shared one without a
  // status, stands at 1, which the status line doesn't mention.
  const attempt = workspace?.type === 'shared' ? (shared?.attempt ?? 1) : 1;

  // The first match wins: a failure, then a repeated attempt, then the wait for a lock. At attempt
  // 3 the line speaks of the retry even while the lock is awaited.
  const statusLine = () => {
    if (failed) return t('startup.failed');
    if (attempt > 1) return t('auth.sharedRetrying', { attempt });
    return waitsForLock ? t('auth.sharedStage_waiting-lock') : t('startup.hint');
  };
  return (
    <WindowScreen patient={!failed}>
      <div className={cn('grid w-full gap-3', workspace ? WITH_PANEL : 'max-w-[400px]')}>
        <div className="flex flex-col rounded-card border border-border bg-card">
          <header className="flex items-center gap-3 border-b border-rule px-5 py-4">
            <QanMark className="size-9" />
            <div className="min-w-0 flex-1">
              <h1 className="text-base leading-5 font-semibold">{t('app.name')}</h1>
              <p className="truncate text-caption text-muted-foreground">
                {workspace ? workspaceDisplayName(workspace, t) : t('startup.starting')}
              </p>
            </div>
            {!failed && <Elapsed />}
          </header>
          <div className="px-5 py-5">
            <Stages progress={progress} />
            <output className={cn('mt-5 block text-pretty', !failed && 'text-muted-foreground')}>{statusLine()}</output>
            {failed && <FailureText className="mt-1.5 text-caption">{failure}</FailureText>}
            {!workspace && (
              <div className="mt-3">
                <StartupLogs engineId={LOCAL_WORKSPACE_ID} failed={failed} />
              </div>
            )}
            {failed && (!workspace || workspace.type === 'local') && <LocalRetry />}
          </div>
          {children && <div className="mt-auto border-t border-rule px-5 py-3">{children}</div>}
        </div>
        {workspace && (
          <div className="h-80 min-w-0 min-[900px]:h-auto min-[900px]:min-h-[420px]">
            {/* Out of the flow, so that a long log doesn't make the row higher. */}
            <div className="relative h-full">
              <div className="absolute inset-0">
                {workspace.type === 'remote' ? (
                  <ConnectionPanel workspace={workspace} />
                ) : (
                  <StartupLogsPanel engineId={workspace.id} failed={failed} />
                )}
              </div>
            </div>
          </div>
        )}
      </div>
    </WindowScreen>
  );
}

/**
 * One column, and from 900 px of window width two: 400 px for the stages and the rest for the
 * panel. The minimum of 0 lets the panel be narrower than its content, so a long line can't widen
 * the grid. It may stand below its use because it is read only when the component renders.
 */
const WITH_PANEL = 'max-w-[520px] min-[900px]:max-w-[1120px] min-[900px]:grid-cols-[400px_minmax(0,1fr)]';

/** Counts from its first appearance. It draws itself anew every second, and nothing around it. */
function Elapsed() {
  // A monotonic clock, so setting the system time doesn't disturb the count. The start lives as
  // long as the component: a failure removes it, and when it appears again it counts from 0.
  const [since] = useState(() => performance.now());
  const [now, setNow] = useState(since);
  useEffect(() => {
    // Each tick reads the clock instead of adding a second, so late ticks don't add up to an
    // error: ticks at 1003 and 3010 ms show 1 and 3 seconds.
    const timer = setInterval(() => setNow(performance.now()), 1000);
    // Without this the timer would go on after the clock has left the screen.
    return () => clearInterval(timer);
  }, []);
  return (
    <span role="timer" className="tnum self-start text-caption leading-5 text-muted-foreground">
      {formatElapsed(Math.round((now - since) / 1000))}
    </span>
  );
}

/**
 * Where a stage stands relative to the current one; it also goes into the data-step attribute.
 */
type Step = 'done' | 'active' | 'failed' | 'pending';

/**
 * The Record type demands an entry for each Step, so a new step without its classes doesn't
 * compile.
 */
const steps: Record<Step, { ring: string; text: string }> = {
  done: { ring: 'bg-success/14 text-success', text: '' },
  active: { ring: 'text-brand', text: 'font-medium' },
  failed: { ring: 'bg-destructive/14 text-destructive', text: 'font-medium' },
  pending: { ring: 'text-muted-foreground', text: 'text-muted-foreground' },
};

function Stages({ progress: { stages, current, failure } }: { progress: StartupProgress }) {
  const { t } = useTranslation('common');
  // Gives -1 if the current stage isn't in the list; then each stage is pending and none is marked
  // as the current step.
  const at = stages.indexOf(current);
  // Position alone decides, except at the current stage. With four stages and at = 2, stages 0 and
  // 1 are done, 2 is active or failed, and 3 is pending.
  const stepOf = (index: number): Step => {
    if (index !== at) return index < at ? 'done' : 'pending';
    return failure === undefined ? 'active' : 'failed';
  };
  return (
    <ol aria-label={t('startup.stages')} aria-busy={failure === undefined}>
      {stages.map((stage, index) => {
        const step = stepOf(index);
        return (
          <li
            key={stage}
            data-step={step}
            aria-current={index === at ? 'step' : undefined}
            className="relative flex h-11 gap-3 last:h-6"
          >
            {index < stages.length - 1 && (
              <span
                aria-hidden
                className={cn(
                  'absolute top-7 bottom-1 left-[11.5px] w-px',
                  step === 'done' ? 'bg-success' : 'bg-border',
                )}
              />
            )}
            <span aria-hidden className={cn('grid size-6 shrink-0 place-items-center rounded-full', steps[step].ring)}>
              {step === 'done' && <Check className="size-3.5" />}
              {step === 'active' && <Spinner className="size-4.5" />}
              {step === 'failed' && <X className="size-3.5" />}
              {step === 'pending' && <span className="size-1.5 rounded-full bg-current opacity-60" />}
            </span>
            <span className={cn('leading-6', steps[step].text)}>
              {t(`startup.${stage}`)}
              {step === 'done' && <span className="sr-only">{t('startup.done')}</span>}
            </span>
          </li>
        );
      })}
    </ol>
  );
}

/** Starts this machine's engine and its database again. */
function LocalRetry() {
  const { t } = useTranslation('common');
  const resume = useResume();
  // The retry has to resolve before anything resumes; if it is rejected, resume is skipped.
  const { busy, failed, attempt } = useAttempt(async () => {
    await window.qan.localEngine.retry();
    resume();
  });
  return (
    <div className="mt-4">
      <Button size="sm" disabled={busy} onClick={attempt}>
        <RotateCw aria-hidden className={cn(busy && 'motion-safe:animate-spin')} />
        {t('action.retry')}
      </Button>
      {failed && <AttemptFailure />}
    </div>
  );
}
