/*
 * Lists the active jobs, which can be cancelled, and the recent ones, which offer a retry where
 * one is possible and otherwise tell how long ago they ended. Both kinds share one row, which adds
 * a progress bar or an error text depending on the job's state. The buttons send their request
 * through Action, which then has the job list read again. That reading is what changes the rows;
 * nothing is altered here beforehand.
 */
import { X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { timeAgo } from '#common/time.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { type AsyncJob, JobService } from '#page/api/JobService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { BareButton } from '#page/components/BareButton.tsx';
import { cn } from '#page/components/classNames.ts';
import { Progress } from '#page/components/Progress.tsx';
import { useToast } from '#page/components/useToast.tsx';
import { canRetry, hasFailed, isRepeatable, jobLabel } from './jobView.ts';
import type { Tasks } from './useTasks.ts';

export function TaskList({ active, recent }: Tasks) {
  const { t } = useTranslation('sync');
  return (
    <div className="max-h-[min(70vh,520px)] min-h-0 overflow-y-auto pb-2">
      {active.length + recent.length === 0 && (
        <p className="px-4 pt-8 pb-6 text-center text-muted-foreground">{t('tasks.empty')}</p>
      )}
      {active.length > 0 && (
        <Section title={t('tasks.active', { count: active.length })}>
          {active.map(job => (
            <Row key={job.id} job={job} label={jobLabel(job, t)}>
              {job.state === 'created' ? t('tasks.queued') : <Ago time={job.createdAt} />}
              <Action
                label={t('tasks.cancel')}
                className="grid size-5 place-items-center rounded hover:bg-accent hover:text-foreground"
                act={() => JobService.cancelJob(job.id)}
              >
                <X aria-hidden className="size-3.5" />
              </Action>
            </Row>
          ))}
        </Section>
      )}
      {recent.length > 0 && (
        <Section title={t('tasks.recent')}>
          {recent.map(job => (
            <Row key={job.id} job={job} label={jobLabel(job, t)}>
              {canRetry(job) ? (
                <Action className="rounded text-brand hover:underline" act={() => retry(job)}>
                  {t('tasks.retry')}
                </Action>
              ) : (
                <Ago time={job.updatedAt} />
              )}
            </Row>
          ))}
        </Section>
      )}
    </div>
  );
}

/**
 * Called for jobs that canRetry has let through. A repeatable one is run again by its id. For the
 * others a new sync is started for the same accounts: a job for a1 and a2 sends accountIds ['a1',
 * 'a2'].
 */
function retry(job: AsyncJob): Promise<unknown> {
  if (isRepeatable(job)) return JobService.retryJob(job.id);
  // A job without an account list gives an empty array, not undefined.
  const accountIds = job.accountList?.map(({ id }) => id) ?? [];
  return JobService.syncAll({ accountIds, persistFullTimeRange: false });
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="border-rule not-first:mt-2 not-first:border-t">
      <h3 className="tnum px-4 pt-3 pb-1 text-caption text-muted-foreground">{title}</h3>
      <ul>{children}</ul>
    </section>
  );
}

/**
 * Partial, because a job's state is a plain string. One without an entry, such as 'canceled', gets
 * the grey dot in Row. The pulse of 'running' is an absolutely placed layer and needs the
 * `relative` on the dot, or it would spread beyond it.
 */
const DOT: Partial<Record<string, string>> = {
  running: 'bg-brand after:absolute after:inset-0 after:rounded-full after:bg-brand motion-safe:after:animate-ping',
  created: 'border-[1.5px] border-brand',
  success: 'bg-success',
  failed: 'bg-destructive',
};

interface RowProps {
  job: AsyncJob;
  label: string;
  /** Stands at the end of the label's line. */
  children: ReactNode;
}

function Row({ job, label, children }: RowProps) {
  const { t } = useTranslation('sync');
  const { state, progress, error } = job;
  // A job that has ended may still carry progress, so the bar depends on the state as well. It
  // also needs a total above 0, which keeps the division from giving NaN or Infinity. With 3 of 8
  // done the bar stands at 38, rounded from 37.5.
  const unfinished = state === 'running' || state === 'created';
  return (
    <li className="grid grid-cols-[auto_minmax(0,1fr)] items-center gap-x-3 px-4 py-1.5">
      <span aria-hidden className={cn('relative size-2 rounded-full', DOT[state] ?? 'bg-muted-foreground')} />
      <div className="flex items-center gap-3">
        <span className="flex min-w-0 flex-1 gap-2">
          <span title={label} className="line-clamp-2 wrap-anywhere">
            {label}
          </span>
          {state === 'canceled' && <span className="shrink-0 text-muted-foreground">{t('tasks.cancelled')}</span>}
        </span>
        <span className="tnum flex shrink-0 items-center gap-1.5 text-caption text-muted-foreground">{children}</span>
      </div>
      {unfinished && progress && progress.total > 0 && (
        <div className="col-start-2 mt-1.5">
          <Progress aria-label={label} value={Math.round((progress.done / progress.total) * 100)} />
          <div className="tnum mt-1 text-[11px] leading-4 text-muted-foreground">
            {`${progress.done} / ${progress.total}`}
          </div>
        </div>
      )}
      {hasFailed(job) && error && (
        <p title={error} className="col-start-2 line-clamp-2 text-caption wrap-anywhere text-destructive select-text">
          {error}
        </p>
      )}
    </li>
  );
}

function Ago({ time }: { time: string | undefined }) {
  const { i18n } = useTranslation();
  // A missing time becomes '', which parses to NaN just like an unreadable one, and then nothing
  // is shown.
  const at = Date.parse(time ?? '');
  // Worked out while rendering. There is no timer here, so the text moves on when the list renders
  // again.
  return Number.isNaN(at) ? null : timeAgo(at, i18n.language);
}

interface ActionProps {
  /**
   * May reject: the button then shows the error as a toast.
   */
  act: () => Promise<unknown>;
  /**
   * For buttons that hold nothing but an icon. Where the children are text, they name the button
   * themselves.
   */
  label?: string;
  className: string;
  children: ReactNode;
}

/** Asks the engine, and reads the jobs again however that went. */
function Action({ act, label, className, children }: ActionProps) {
  const { t } = useTranslation('sync');
  const toast = useToast();
  const reread = useReread();
  const [busy, setBusy] = useState(false);
  const run = async () => {
    // Disables the button until the jobs have been read again, so a second press can't send the
    // same request meanwhile.
    setBusy(true);
    try {
      await act();
    } catch (error) {
      // An error without a message still gets a general text, so no toast is empty.
      toast.error(errorMessage(error) || t('tasks.actionFailed'));
    }
    // Stands after the catch, so it runs on failure too: the job may have ended on its own, and
    // the list would then be out of date. It is awaited so that the button doesn't come back while
    // its row still shows the old state.
    await reread(qk.jobs.recent());
    setBusy(false);
  };
  return (
    <BareButton
      aria-label={label}
      title={label}
      disabled={busy}
      className={cn(className, 'disabled:opacity-50')}
      onClick={() => void run()}
    >
      {children}
    </BareButton>
  );
}
