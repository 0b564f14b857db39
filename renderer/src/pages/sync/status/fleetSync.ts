import type { ProvAccount } from '#common/accountRecords.ts';
import type { AsyncJob } from '#page/api/JobService.ts';

/** How long the engine may take to list a job that it was asked for, in milliseconds. */
const LISTED_WITHIN = 5000;

/** The engine's active jobs at one moment. */
export interface ActiveAccounts {
  at: number;
  ids: ReadonlySet<string>;
}

/** Accounts whose sync was asked for and isn't known to have ended. */
export const pendingAccounts = (
  since: ReadonlyMap<string, number>,
  active: ActiveAccounts | null | undefined,
): ReadonlySet<string> =>
  new Set(
    [...since]
      .filter(([id, time]) => !active || active.ids.has(id) || active.at - time <= LISTED_WITHIN)
      .map(([id]) => id),
  );

export interface FleetRow {
  account: Pick<ProvAccount, 'id' | 'name' | 'type'>;
  /** The latest; absent for an account that was never synced. */
  job: AsyncJob | undefined;
}

/** The accounts in view, those first that have waited longest. */
export function fleetRows(
  accounts: readonly FleetRow['account'][],
  jobs: readonly AsyncJob[],
  accountIds?: readonly string[],
): FleetRow[] {
  const latest = new Map(jobs.map(job => [job.accountId, job]));
  const time = ({ job }: FleetRow) => job?.updatedAt ?? '';
  return accounts
    .filter(({ id }) => !accountIds || accountIds.includes(id))
    .map(account => ({ account, job: latest.get(account.id) }))
    .toSorted((one, other) => (time(one) === time(other) ? 0 : time(one) < time(other) ? -1 : 1));
}
