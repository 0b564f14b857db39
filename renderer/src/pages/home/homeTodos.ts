// What on the home page waits for the user beside cost that no cost center bears yet: accounts whose sync failed.
import { type AsyncJob, syncsBills } from '#page/api/JobService.ts';

export interface FailedSync {
  accountId: string;
  error: string;
  updatedAt: string;
}

/** The first sync of its bills decides for an account: one that runs or has succeeded hides earlier failures. */
export function failedSyncs(active: readonly AsyncJob[], recent: readonly AsyncJob[]): FailedSync[] {
  const decided = new Set<string>();
  const failed: FailedSync[] = [];
  for (const { accountList, state, error = '', updatedAt = '' } of [...active, ...recent].filter(syncsBills)) {
    for (const { id } of accountList ?? []) {
      if (!decided.has(id) && state === 'failed') failed.push({ accountId: id, error, updatedAt });
      decided.add(id);
    }
  }
  return failed;
}
