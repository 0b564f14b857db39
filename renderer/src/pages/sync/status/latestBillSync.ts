import { type AsyncJob, JobService, syncsBills } from '#page/api/JobService.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { jobTone } from './syncTone.ts';

/** The newest first. One that was cancelled leaves the bills as the sync before it made them. */
async function uncancelledSyncs(accountId?: string): Promise<AsyncJob[]> {
  const request = { paginator: { page: 1, pageSize: 50 }, filters: accountId ? { accountId } : {} };
  const jobs = requireQuerySuccess(await JobService.listAsyncJobs(request)).data?.jobList ?? [];
  return jobs.filter(job => syncsBills(job) && jobTone(job) !== 'none');
}

/** The latest sync of an account's bills that wasn't cancelled. */
export async function latestBillSync(accountId: string): Promise<AsyncJob | null> {
  const latest = requireQuerySuccess(await JobService.getAccountSyncState(accountId)).data?.latestBillsJob;
  if (!latest || jobTone(latest) !== 'none') return latest ?? null;
  return (await uncancelledSyncs(accountId))[0] ?? null;
}

/** The same for every account that has one. */
export async function latestBillSyncs(): Promise<AsyncJob[]> {
  const latest = requireQuerySuccess(await JobService.latestSyncAccount()).data?.jobList ?? [];
  if (latest.every(job => jobTone(job) !== 'none')) return latest;
  const earlier = await uncancelledSyncs();
  return latest.flatMap(job => {
    if (jobTone(job) !== 'none') return job;
    const before = earlier.find(({ accountList }) => accountList?.some(({ id }) => id === job.accountId));
    return before ? { ...before, accountId: job.accountId } : [];
  });
}
