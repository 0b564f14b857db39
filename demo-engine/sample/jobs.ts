/*
 * Records three days of jobs, counted back from the moment it runs: on each day one resource
 * listing, then a bill sync for each account, and at the end one refused sync on the evening
 * before. The accounts must be stored first, because the job lists are built from them.
 */
import { providerHas } from '#common/providerFeatures.ts';
import type { Queries } from '../database.ts';
import { expiredAccount, refusedSync } from '../sync/expiredSecret.ts';
import { jobSteps } from '../sync/jobs.ts';
import { addRecord, type JobRecord, listRecords, workspace } from '../records.ts';

/** The syncs of the last days: all went well but one. Jobs go by the clock, whatever day the bills end on. */
export async function addSampleJobs(queries: Queries): Promise<void> {
  const synced = (await listRecords(queries, 'account')).filter(({ data }) => data.type !== 'CustomCloud');
  const job: JobRecord = {
    type: 'SyncBills',
    accounts: [],
    invokedRole: 'system',
    steps: jobSteps['SyncBills']!,
    seconds: 40,
  };
  // The hour is set in the local time zone, while the result is written in UTC.
  const before = (days: number, hour: number, minute = 0) => {
    const time = new Date(Date.now() - days * 86_400_000);
    time.setHours(hour, minute, 0, 0);
    return time.toISOString();
  };
  const inventoried = synced.filter(({ owner, data }) => owner === workspace && providerHas('inventory', data.type));
  for (const days of [3, 2, 1]) {
    const listing = {
      ...job,
      type: 'SyncResource',
      accounts: inventoried.map(({ id }) => id),
      steps: jobSteps['SyncResource']!,
      seconds: 12,
    };
    await addRecord(queries, 'job', listing, { createdAt: before(days, 6) });
    for (const [index, { id, owner }] of synced.entries()) {
      // The first account syncs at 6:20 and the second at 6:21, after the listing of 6:00.
      const createdAt = before(days, 6, 20 + index);
      await addRecord(queries, 'job', { ...job, accounts: [id], seconds: 25 + index * 7 }, { createdAt, owner });
    }
  }
  // Spread after job, so that the fields of refusedSync replace the ones they share.
  const failed = { ...job, ...refusedSync, accounts: [expiredAccount] };
  await addRecord(queries, 'job', failed, { id: 'r-azure-office-expired', createdAt: before(1, 18, 20) });
}
