import { useEffect, useRef } from 'react';
import type { AsyncJob } from '#page/api/JobService.ts';
import { jobListQuery } from '#page/api/jobListQuery.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useBillQuery } from '#page/api/useBillQuery.ts';
import { useReread } from '#page/api/useReread.ts';

const RESOURCE_JOB_TYPE = 'SyncResource';
const RUNNING_STATES = ['created', 'running', 'pending'];
const POLL_MS = 5000;
const NO_JOBS: AsyncJob[] = [];

const isRunning = ({ state }: AsyncJob) => RUNNING_STATES.includes(state);

/** Follows the jobs that list resources: once the last one has ended, the inventory is read anew. */
export function useResourceSync(): { running: number; lastSynced: string } {
  const { data } = useBillQuery({
    ...jobListQuery('', '', RESOURCE_JOB_TYPE, 0, 20),
    refetchInterval: POLL_MS,
  });
  const jobs = data?.data?.jobList ?? NO_JOBS;
  const running = jobs.filter(isRunning).length;

  const reread = useReread();
  const before = useRef(running);
  useEffect(() => {
    if (before.current > 0 && running === 0) void reread(qk.resources.all());
    before.current = running;
  }, [running, reread]);

  const ended = jobs.filter(job => !isRunning(job)).map(({ updatedAt }) => updatedAt ?? '');
  return { running, lastSynced: ended.sort().at(-1) ?? '' };
}
