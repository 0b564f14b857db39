import type { Queries } from '../database.ts';
import { addMonths, lastDayOf } from '../days.ts';
import { addRecord, type ResellerRecord } from '../records.ts';

/** What a reseller offered for the data platform, which the provider still bills itself. */
export async function addResellerPeriods(queries: Queries, today: string): Promise<void> {
  const month = (count: number) => addMonths(today.slice(0, 7), count);
  const periods: Omit<ResellerRecord, 'accountId'>[] = [
    {
      desc: 'First offer',
      enabled: true,
      duration: { start: `${month(-6)}-01`, end: lastDayOf(month(-3)) },
      factor: 0.97,
    },
    // Signed some days late, so that its first month isn't covered.
    {
      desc: 'Two-year contract',
      enabled: true,
      duration: { start: `${month(-2)}-09`, end: lastDayOf(month(21)) },
      factor: 0.92,
    },
    {
      desc: 'Offer for more volume, not signed',
      enabled: false,
      duration: { start: `${month(-1)}-01`, end: lastDayOf(month(0)) },
      factor: 0.88,
    },
  ];
  for (const period of periods) await addRecord(queries, 'reseller', { accountId: 'acc-gcp-data', ...period });
}
