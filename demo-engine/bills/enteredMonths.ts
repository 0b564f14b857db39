import type { TimePeriod } from '#common/billRecords.ts';
import { providerHas } from '#common/providerFeatures.ts';
import type { Queries } from '../database.ts';
import { lastDayOf } from '../days.ts';
import { sql } from '../sql.ts';

/** By account whose bills people bring: the months, YYYY-MM, for which they have. Others aren't free, but unknown. */
export type EnteredMonths = ReadonlyMap<number, ReadonlySet<string>>;

/** Among the months of a period. */
export async function enteredMonths(
  queries: Queries,
  accounts: readonly { number: number; type: string }[],
  { start, end }: TimePeriod,
): Promise<EnteredMonths> {
  const brought = accounts.filter(({ type }) => providerHas('unsynced', type)).map(({ number }) => number);
  const months = new Map(brought.map(number => [number, new Set<string>()]));
  if (months.size === 0) return months;
  const rows = await queries.rows<{ account: number; month: string }>(sql`
    select distinct account, to_char(day, 'YYYY-MM') as month from charges
    where account = any(${[...months.keys()]}) and day between ${`${start.slice(0, 7)}-01`} and ${lastDayOf(end.slice(0, 7))}`);
  for (const { account, month } of rows) months.get(account)!.add(month);
  return months;
}
