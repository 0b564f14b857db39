import { useEffect, useRef } from 'react';
import { providerHas } from '#common/providerFeatures.ts';
import { type AsyncJob, hasJobSucceeded, isJobActive, type JobType } from '#page/api/JobService.ts';
import { jobListQuery } from '#page/api/jobListQuery.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useRead } from '#page/api/useRead.ts';
import { useReread } from '#page/api/useReread.ts';

const POLL_MS = 5000;
/** Each account may have a job of its own. */
const MOST_JOBS = 100;

const jobsOf = (type: JobType) => ({ ...jobListQuery('', '', type, 0, MOST_JOBS), refetchInterval: POLL_MS });

/** Whose resources a job lists: that of all data may also be about accounts without any. One that names none is about one. */
const listedBy = ({ id, accountList }: AsyncJob): string[] =>
  accountList?.length
    ? accountList.filter(({ type }) => !type || providerHas('inventory', type)).map(account => account.id)
    : [id];

/** An account that several jobs are at counts once. */
const accountsIn = (jobs: readonly AsyncJob[]): number => new Set(jobs.flatMap(listedBy)).size;

/**
 * How many accounts are having their resources listed, and when that was last done. Once the last job has ended, the
 * inventory is read anew.
 */
export function useResourceSync(): { running: number; lastSynced: string } {
  const reads = [useRead(jobsOf('SyncResource')), useRead(jobsOf('SyncAll'))];
  const jobs = reads.flatMap(({ data }) => data?.data?.jobList ?? []).filter(job => listedBy(job).length > 0);
  const running = accountsIn(jobs.filter(({ state }) => isJobActive(state)));

  const reread = useReread();
  const before = useRef(running);
  useEffect(() => {
    if (before.current > 0 && running === 0) void reread(qk.resources.all());
    before.current = running;
  }, [running, reread]);

  const synced = jobs.filter(({ state }) => hasJobSucceeded(state)).map(({ updatedAt }) => updatedAt ?? '');
  return { running, lastSynced: synced.sort().at(-1) ?? '' };
}
