import type { TimePeriod } from '#common/billRecords.ts';
import { providerHas } from '#common/providerFeatures.ts';
import type { Database, Queries } from '../database.ts';
import { lastDayOf, listMonths } from '../days.ts';
import type { Stored } from '../records.ts';
import { type LeftAlone, restoreCharges } from '../sample/charges.ts';
import { sql } from '../sql.ts';
import { correctCharges } from './corrections.ts';
import { chosenItems } from './items.ts';
import { changeMissingDays, except } from './missingDays.ts';
import { hasContract, isTraffic } from './priceTraffic.ts';

/** What no new charges may change: locked and entered months, and what is to be skipped; all of a locked account. */
export async function leftAlone(
  queries: Queries,
  { number, data }: Pick<Stored<'account'>, 'number' | 'data'>,
): Promise<LeftAlone> {
  const dimensions = data.locked ? [] : data.skipped;
  const skipped =
    data.locked || dimensions?.length ? await chosenItems(queries, number, { includes: { dimensions } }) : [];
  // Only what was entered has no price of its own.
  const entered = providerHas('unsynced', data.type)
    ? await queries.rows<{ month: string }>(sql`
        select distinct to_char(day, 'YYYY-MM') as month from charges join items on id = item
        where charges.account = ${number} and cents = 0`)
    : [];
  return {
    skipped: [...skipped.map(({ id }) => id), ...(hasContract(data) ? await otherThanTraffic(queries, number) : [])],
    locked: [...(data.billLockMonthly ?? []), ...entered.map(({ month }) => month)],
  };
}

async function otherThanTraffic(queries: Queries, account: number): Promise<number[]> {
  const items = await queries.rows<{ id: number }>(sql`
    select id from items where account = ${account} and not ${isTraffic}`);
  return items.map(({ id }) => id);
}

/**
 * The provider still has what was cleared here; what is locked stays as it is, and what is to be skipped stays away.
 * Months are YYYY-MM. Returns the locked ones.
 */
export async function syncCharges(
  database: Database,
  { id, number, data }: Stored<'account'>,
  { start, end }: TimePeriod,
): Promise<string[]> {
  // There is nobody to ask for them again.
  if (providerHas('unsynced', data.type)) return [];
  const asked = listMonths(start, end);
  if (data.locked) return asked;
  const left = await leftAlone(database, { number, data });
  const locked = asked.filter(month => left.locked.includes(month));
  const months = asked.filter(month => !locked.includes(month));
  await database.transaction(async queries => {
    if (hasContract(data)) {
      // What Cloudflare itself has billed in them.
      await queries.rows(sql`
        delete from charges where account = ${number} and to_char(day, 'YYYY-MM') = any(${months}::text[])
          and item = any(${await otherThanTraffic(queries, number)})`);
    }
    await changeMissingDays(queries, id, days => except(days, months));
    for (const month of months) {
      await restoreCharges(queries, number, { start: `${month}-01`, end: lastDayOf(month) }, left.skipped);
    }
    await correctCharges(queries, number);
  });
  return locked;
}
