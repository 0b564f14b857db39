import type { Queries } from '../database.ts';
import { listMonths, lastDayOf } from '../days.ts';
import { listRecords, type AccountRecord } from '../records.ts';
import { sql } from '../sql.ts';
import { takeOff } from './takeOff.ts';

/**
 * Has charges cost what the reseller's customer pays: the list price without the credits that pass through, times the
 * factor of the first period that covers the month's first day. Other months keep what the provider charges.
 */
export async function resellCharges(
  queries: Queries,
  account: number,
  { id, ext }: { id: string; ext: AccountRecord['ext'] },
): Promise<void> {
  const span = await queries.row<{ since: string; until: string }>(sql`
    select since, until from postings where account = ${account}`);
  if (!span) return;
  const periods = await listRecords(queries, 'reseller', { having: { accountId: id, enabled: true } });
  const months = listMonths(span.since.slice(0, 7), span.until.slice(0, 7)).flatMap(month => {
    const first = `${month}-01`;
    const period = periods.find(({ data: { duration } }) => duration.start <= first && first <= duration.end);
    return period ? [{ first, last: lastDayOf(month), factor: period.data.factor }] : [];
  });
  const credits = ext?.['resellerCreditTypes'];
  // Here a provider grants nothing but contract discounts and promotions.
  const passes = (type: string, byDefault: boolean) => (Array.isArray(credits) ? credits.includes(type) : byDefault);
  const exact = sql`
    select day, item,
      sum(invoice - coupon) - factor::numeric * sum(
        case when ${passes('DISCOUNT', true)} then invoice else price end
          - case when ${passes('PROMOTION', false)} then coupon else 0 end) as cents
    from charges
    join unnest(${months.map(({ first }) => first)}::date[], ${months.map(({ last }) => last)}::date[],
      ${months.map(({ factor }) => factor)}::float8[]) as months (first, last, factor) on day between first and last
    where account = ${account} group by day, item, factor`;
  await takeOff(queries, account, exact);
}
