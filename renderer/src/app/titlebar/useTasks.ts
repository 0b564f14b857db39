import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { AsyncJob } from '#page/api/JobService.ts';
import { readAnew } from '#page/api/queryClient.ts';
import { recentJobsQuery } from '#page/api/recentJobsQuery.ts';
import { useToast } from '#page/components/useToast.tsx';
import { useAuth } from '../context/AuthContext.tsx';
import { alike, hasFailed, jobLabel } from './jobView.ts';

const WATCHING = 2000;
const IDLE = 10_000;
/** More names would push the result, which stands behind them, out of sight. */
const TOLD_NAMES = 3;
/**
 * Milliseconds between two readings of all views while more jobs run. Jobs may end every few seconds, and each reading
 * cancels the one before: in a large company none would end.
 */
const REREAD_PAUSE = 15_000;

export interface Tasks {
  active: AsyncJob[];
  recent: AsyncJob[];
}

const NONE: Tasks = { active: [], recent: [] };

/** The engine's running and latest jobs. The end of one that was seen running is told, and refreshes what it changed. */
export function useTasks(): Tasks {
  const { t } = useTranslation();
  const toast = useToast();
  const { isAuthenticated } = useAuth();
  const { data: tasks } = useQuery({
    ...recentJobsQuery,
    select: toTasks,
    enabled: isAuthenticated,
    refetchInterval: ({ state }) => (state.data?.data?.active?.length ? WATCHING : IDLE),
  });

  const rereadAt = useRef(-Infinity);
  const later = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(later.current), []);

  const running = useRef<ReadonlySet<string>>(new Set());
  useEffect(() => {
    if (!tasks) return;
    const ended = tasks.recent.filter(job => running.current.has(job.id));
    running.current = new Set(tasks.active.map(job => job.id));
    for (const job of alike(ended)) {
      const what = jobLabel(job, t, TOLD_NAMES);
      if (job.state === 'success') toast.success(t('sync:tasks.done', { what }));
      else if (hasFailed(job)) toast.error(t('sync:tasks.failedToast', { what, error: job.error ?? '' }));
    }
    if (!ended.length) return;
    // Hardly a view shows nothing that a job may have changed, so its end makes everything stale, as a write does.
    clearTimeout(later.current);
    const pause = tasks.active.length ? REREAD_PAUSE : 0;
    later.current = setTimeout(
      () => {
        rereadAt.current = performance.now();
        readAnew();
      },
      Math.max(0, rereadAt.current + pause - performance.now()),
    );
  }, [tasks, toast, t]);
  return tasks ?? NONE;
}

function toTasks({ data }: Awaited<ReturnType<typeof recentJobsQuery.queryFn>>): Tasks {
  return { active: data?.active ?? [], recent: data?.recent ?? [] };
}
