import { useEffect, useRef } from 'react';
import { type AsyncJob, hasJobSucceeded, isJobActive } from '#page/api/JobService.ts';
import { jobListQuery } from '#page/api/jobListQuery.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useRead } from '#page/api/useRead.ts';
import { useReread } from '#page/api/useReread.ts';

const RESOURCE_JOB_TYPE = 'SyncResource';
const POLL_MS = 5000;
const NO_JOBS: AsyncJob[] = [];

/**
 * How many accounts are having their resources listed, and when that was last done. Once the last job has ended, the
 * inventory is read anew.
 */
export function useResourceSync(): { running: number; lastSynced: string } {
  const { data } = useRead({
    ...jobListQuery('', '', RESOURCE_JOB_TYPE, 0, 20),
    refetchInterval: POLL_MS,
  });
  const jobs = data?.data?.jobList ?? NO_JOBS;
  const running = jobs
    .filter(({ state }) => isJobActive(state))
    .reduce((accounts, { accountList }) => accounts + (accountList?.length || 1), 0);

  const reread = useReread();
  const before = useRef(running);
  useEffect(() => {
    if (before.current > 0 && running === 0) void reread(qk.resources.all());
    before.current = running;
  }, [running, reread]);

  const synced = jobs.filter(({ state }) => hasJobSucceeded(state)).map(({ updatedAt }) => updatedAt ?? '');
  return { running, lastSynced: synced.sort().at(-1) ?? '' };
}
