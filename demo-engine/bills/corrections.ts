import type { BillIncludes } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { lastDayOf } from '../days.ts';
import { listRecords, type AccountRecord, type DiscountRecord, type OverrideRecord } from '../records.ts';
import { sql } from '../sql.ts';
import { chosenItems } from './breakdown.ts';
import { dimensionOf } from './items.ts';
import { resellCharges } from './resellCharges.ts';
import { takeOff } from './takeOff.ts';

/** What is taken off the charges of a day, or put on them: cents that count like a coupon. */
export const correctionTables = [
  sql`create table if not exists corrections (
    account int not null references records (number) on delete cascade, day date not null, item int not null,
    cents int not null, overridden boolean not null)`,
  sql`create index if not exists corrections_account_day on corrections (account, day)`,
  // What bills are made of. A correction has no quantity, by which charges are counted.
  sql`create or replace view billed_charges as
    select account, day, item, price, invoice, coupon, quantity, false as overridden from charges
    union all
    select account, day, item, 0, 0, cents, null, overridden from corrections`,
];

/**
 * Makes anew what an account's reseller, discounts and overrides take off its charges. Whoever changes these or the charges calls
 * it afterwards.
 */
export async function correctCharges(queries: Queries, account: number): Promise<void> {
  // One at a time: two that didn't see each other's work would both take it off.
  const record = await queries.row<{ id: string; ext: AccountRecord['ext'] }>(sql`
    select id, data -> 'ext' as ext from records where number = ${account} for no key update`);
  if (!record) return;
  const having = { accountId: record.id };
  const [discounts, overrides] = await Promise.all([
    listRecords(queries, 'discount', { having: { ...having, enabled: true } }),
    listRecords(queries, 'override', { having }),
  ]);
  await queries.rows(sql`delete from corrections where account = ${account}`);
  if (record.ext?.fromReseller) await resellCharges(queries, account, record);
  if (discounts.length > 0) {
    await discount(
      queries,
      account,
      discounts.map(({ data }) => data),
    );
  }
  // What somebody has entered holds, whatever is discounted.
  for (const { data } of overrides) await override(queries, account, data);
}

/** Of two rules for the same day the second discounts what the first has left. */
async function discount(queries: Queries, account: number, rules: readonly DiscountRecord[]): Promise<void> {
  const exact = sql`
    with factors as (
      select day, exp(sum(ln(factor))) as factor
      from (select distinct day from charges where account = ${account}) as days
      join unnest(${rules.map(rule => rule.duration.start)}::date[], ${rules.map(rule => rule.duration.end)}::date[],
        ${rules.map(rule => rule.detail.discount)}::float8[]) as rules (first, last, factor) on day between first and last
      group by day
    )
    select day, item, sum(invoice - coupon) * (1 - factor::numeric) as cents
    from billed_charges join factors using (day) where account = ${account} group by day, item, factor`;
  await takeOff(queries, account, exact);
}

/** What an entered amount stands for. */
async function overriddenItems(
  queries: Queries,
  account: number,
  { groupBy, groupKey, includes }: OverrideRecord,
): Promise<number[]> {
  const dimension = dimensionOf(groupBy);
  const items = await chosenItems(queries, account, { groupBy, includes });
  return items.filter(item => dimension(item).key === groupKey).map(({ id }) => id);
}

/** Spreads the difference over the days and items of the group, each by what it costs, so that any cut adds up. */
async function override(queries: Queries, account: number, entered: OverrideRecord): Promise<void> {
  const { month, payment } = entered;
  const group = await overriddenItems(queries, account, entered);
  if (group.length === 0) return;
  const inMonth = sql`account = ${account} and day between ${`${month}-01`} and ${lastDayOf(month)}`;
  await queries.rows(sql`
    with charged as (
      select day, item, sum(invoice - coupon) as amount from billed_charges
      where ${inMonth} and item = any(${group}) group by day, item
    ), paid as (
      select * from charged
      -- What the group alone wasn't charged for stands on the month's first day; a month without any charges stays empty.
      union all
      select min(day), ${group[0]}::int, 0 from charges where ${inMonth} and not exists (select from charged)
      having min(day) is not null
    ), weighed as (
      select *, case when sum(abs(amount)) over () = 0 then 1 else abs(amount) end as weight from paid
    ), shares as (
      select *, sum(amount) over () - ${Math.round(payment * 100)}::int as difference, sum(weight) over () as whole,
        sum(weight) over (order by day, item) as upto
      from weighed
    )
    insert into corrections
    select ${account}::int, day, item,
      round(difference * upto / whole) - round(difference * (upto - weight) / whole), true
    from shares`);
}

/** What stands for the same filters, in whatever order they came. */
export const sameFilters = (one: BillIncludes, other: BillIncludes) => textOf(one) === textOf(other);

function textOf({ dimensions, tag }: BillIncludes): string {
  const filters = [...(dimensions ?? []), ...(tag ? [{ ...tag, key: `tag::${tag.key}` }] : [])];
  return filters
    .map(({ key, values }) => JSON.stringify([key, [...(values ?? [])].sort()]))
    .sort()
    .join();
}
