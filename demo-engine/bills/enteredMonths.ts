import type { TimePeriod } from '#common/billRecords.ts';
import { providerHas } from '#common/providerFeatures.ts';
import type { Queries } from '../database.ts';
import { addMonths, lastDayOf } from '../days.ts';
import { billsMonthsOnly } from '../providers.ts';
import { sql } from '../sql.ts';

/**
 * By account whose bills people bring: the months, YYYY-MM, for which they have, each with whether it cost anything. Others
 * aren't free, but unknown.
 */
export type EnteredMonths = ReadonlyMap<number, ReadonlyMap<string, boolean>>;

/**
 * Whether nobody has entered an account's bill of a month, nor of the one before, though there was one until then. Of a single
 * month without a bill the one before it tells; after more than two, no other is to be expected. Nor is it where the last one came
 * after such a gap, too, as once a quarter.
 */
export function isUnentered(
  month: string,
  { number, data }: { number: number; data: { type: string } },
  { posted, entered }: { posted: { since: string }; entered: EnteredMonths },
): boolean {
  const months = entered.get(number);
  // What is uploaded has an estimate.
  if (month.length > 7 || !months || !billsMonthsOnly(data.type)) return false;
  const lacks = (...earlier: number[]) => earlier.every(count => !months.has(addMonths(month, -count)));
  const isRare = lacks(3, 4) && posted.since.slice(0, 7) < addMonths(month, -4);
  return lacks(0, 1) && months.get(addMonths(month, -2)) === true && !isRare;
}

/** The same after a single month without a bill, for whoever bore nothing of the one before: that tells them nothing. */
export const isJustUnentered = (
  month: string,
  { number, data }: Parameters<typeof isUnentered>[1],
  entered: EnteredMonths,
): boolean => {
  const months = entered.get(number);
  const isAsked = month.length === 7 && !!months && billsMonthsOnly(data.type);
  return isAsked && !months.has(month) && months.get(addMonths(month, -1)) === true;
};

/** Among the months of a period and the four before it. */
export async function enteredMonths(
  queries: Queries,
  accounts: readonly { number: number; type: string }[],
  { start, end }: TimePeriod,
): Promise<EnteredMonths> {
  const brought = accounts.filter(({ type }) => providerHas('unsynced', type)).map(({ number }) => number);
  const months = new Map(brought.map(number => [number, new Map<string, boolean>()]));
  if (months.size === 0) return months;
  const rows = await queries.rows<{ account: number; month: string; costs: boolean }>(sql`
    select account, to_char(day, 'YYYY-MM') as month, sum(invoice) <> 0 as costs from charges
    where account = any(${[...months.keys()]})
      and day between ${`${addMonths(start.slice(0, 7), -4)}-01`} and ${lastDayOf(end.slice(0, 7))}
    group by account, month`);
  for (const { account, month, costs } of rows) months.get(account)!.set(month, costs);
  return months;
}
