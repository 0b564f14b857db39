// What on the home page waits for the user beside cost that no cost center bears yet: accounts whose sync failed.
import { type AsyncJob, hasJobSucceeded, isJobActive, syncsBills } from '#page/api/JobService.ts';

export interface FailedSync {
  accountId: string;
  error: string;
  updatedAt: string;
}

/** Whether a job says how its accounts' bills stand: a cancelled sync doesn't, and of a deleted account none are due. */
const decides = (job: AsyncJob) =>
  job.type === 'delete_account' ||
  (syncsBills(job) && (isJobActive(job.state) || hasJobSucceeded(job.state) || job.state === 'failed'));

/** The first such job decides for its account: one that runs or has succeeded hides earlier failures. */
export function failedSyncs(active: readonly AsyncJob[], recent: readonly AsyncJob[]): FailedSync[] {
  const decided = new Set<string>();
  const failed: FailedSync[] = [];
  for (const job of [...active, ...recent].filter(decides)) {
    for (const { id } of job.accountList ?? []) {
      if (decided.has(id)) continue;
      decided.add(id);
      if (syncsBills(job) && job.state === 'failed') {
        failed.push({ accountId: id, error: job.error ?? '', updatedAt: job.updatedAt ?? '' });
      }
    }
  }
  return failed;
}
