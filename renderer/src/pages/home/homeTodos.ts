// What on the home page waits for the user: cost that no cost center bears yet, and accounts whose sync failed.
import { EPSILON } from '#common/money.ts';
import { shareText } from '#common/numberText.ts';
import type { RulesetProgress } from '#page/api/AllocationService.ts';
import { type AsyncJob, hasJobSucceeded, isJobActive, syncsBills } from '#page/api/JobService.ts';

/** How far an organisation's cost is allocated. */
export interface OrgProgress {
  /** YYYY-MM, or empty when the engine names none. */
  month: string;
  currency: string;
  total: number;
  left: number;
}

export interface FailedSync {
  accountId: string;
  error: string;
  updatedAt: string;
}

export function orgProgress({ month, currency, list }: RulesetProgress): OrgProgress {
  const progress: OrgProgress = { month: month ?? '', currency: currency ?? '', total: 0, left: 0 };
  for (const { total, assigned } of list ?? []) {
    progress.total += Math.max(0, total);
    progress.left += Math.max(0, total - assigned);
  }
  return progress;
}

export const needsAllocation = (progress: OrgProgress | null | undefined): progress is OrgProgress =>
  !!progress && progress.total > 0 && progress.left >= EPSILON;

export function unallocatedPercent({ left, total }: OrgProgress): string {
  const share = Math.min(1, Math.max(0, left / total));
  if (share < 0.001) return '<0.1%';
  return shareText(share, 0);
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
