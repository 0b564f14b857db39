import type { Queries } from '../database.ts';
import { jobSteps } from '../jobs.ts';
import { addRecord, type JobRecord } from '../records.ts';
import { sampleAccounts } from './accounts.ts';
import { addDays } from './days.ts';

/** The syncs of the last days: all went well but one. */
export async function addSampleJobs(queries: Queries, today: string): Promise<void> {
  const own = sampleAccounts.filter(account => !account.owner && account.type !== 'CustomCloud');
  const job: JobRecord = {
    type: 'SyncBills',
    accounts: [],
    invokedRole: 'system',
    steps: jobSteps['SyncBills']!,
    seconds: 40,
  };
  for (const daysAgo of [3, 2, 1]) {
    const day = addDays(today, -daysAgo);
    for (const [index, { id }] of own.entries()) {
      const minute = String(index + 20).padStart(2, '0');
      const createdAt = `${day}T06:${minute}:00Z`;
      await addRecord(queries, 'job', { ...job, accounts: [id], seconds: 25 + index * 7 }, { createdAt });
    }
  }
  const error = 'AADSTS7000222: The provided client secret keys for the app are expired.';
  await addRecord(
    queries,
    'job',
    { ...job, accounts: ['acc-azure-office'], seconds: 4, error },
    { id: 'r-azure-office-expired', createdAt: `${addDays(today, -1)}T18:20:00Z` },
  );
}
