import type { TimePeriod } from '#common/billRecords.ts';
import type { Database } from '../database.ts';
import { lastDayOf, listMonths } from '../days.ts';
import type { Stored } from '../records.ts';
import { restoreCharges } from '../sample/charges.ts';
import { chosenItems } from '../bills/breakdown.ts';
import { correctCharges } from '../bills/corrections.ts';

/** Their bills are typed in or uploaded: there is nobody to ask for them again. */
const withoutSource = ['CustomCloud', 'ECloudValley'];

/**
 * The provider still has what was cleared here; what is locked stays as it is, and what is to be skipped stays away.
 * Months are YYYY-MM.
 */
export async function syncCharges(
  database: Database,
  { number, data }: Stored<'account'>,
  { start, end }: TimePeriod,
): Promise<void> {
  if (withoutSource.includes(data.type) || data.locked) return;
  const skipped = data.skipped?.length
    ? await chosenItems(database, number, { includes: { dimensions: data.skipped } })
    : [];
  const ids = skipped.map(({ id }) => id);
  const months = listMonths(start, end).filter(month => !data.billLockMonthly?.includes(month));
  await database.transaction(async queries => {
    for (const month of months) {
      await restoreCharges(queries, number, { start: `${month}-01`, end: lastDayOf(month) }, ids);
    }
    await correctCharges(queries, number);
  });
}
