import type { Queries } from '../database.ts';
import { type AccountRecord, changeRecord } from '../records.ts';
import { sql } from '../sql.ts';

/**
 * Changes what an account doesn't know, in a transaction. Who changes it at the same time waits: a sync takes away nothing
 * that is cleared meanwhile.
 */
export async function changeMissingDays(
  queries: Queries,
  id: string,
  change: (days: readonly string[]) => readonly string[],
): Promise<void> {
  const account = await queries.row<{ data: AccountRecord }>(sql`
    select data from records where kind = 'account' and id = ${id} for no key update`);
  const before = account?.data.missingDays ?? [];
  const missingDays = [...new Set(change(before))];
  if (missingDays.join() !== before.join()) await changeRecord(queries, 'account', id, { missingDays });
}

/** What is known of whole months, given as YYYY-MM, is known of all their days. */
export const except = (days: readonly string[], months: readonly string[]): string[] =>
  days.filter(day => !months.includes(day.slice(0, 7)));
