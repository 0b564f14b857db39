import { type AsyncJob, JobService } from '#page/api/JobService.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { jobTone } from './syncTone.ts';

const BILL_SYNCS = ['SyncBills', 'SyncAll', 'SyncAccumulatedBills'];

/** The latest sync of an account's bills. One that was cancelled leaves the bills as the sync before it made them. */
export async function latestBillSync(accountId: string): Promise<AsyncJob | null> {
  const latest = requireQuerySuccess(await JobService.getAccountSyncState(accountId)).data?.latestBillsJob;
  if (!latest || jobTone(latest) !== 'none') return latest ?? null;
  const request = { paginator: { page: 1, pageSize: 50 }, filters: { accountId } };
  const jobs = requireQuerySuccess(await JobService.listAsyncJobs(request)).data?.jobList ?? [];
  return jobs.find(job => BILL_SYNCS.includes(job.type) && jobTone(job) !== 'none') ?? null;
}
