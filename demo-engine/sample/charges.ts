import type { TimePeriod } from '#common/billRecords.ts';
import type { Database, Queries } from '../database.ts';
import { addDays } from '../days.ts';
import { joinSql, sql, verbatim } from '../sql.ts';
import type { BilledItem } from './items.ts';

const columns: Record<keyof BilledItem, string> = {
  service_code: 'text',
  service_name: 'text',
  region_code: 'text',
  region_name: 'text',
  resource_id: 'text',
  resource_name: 'text',
  resource_type_code: 'text',
  resource_type_name: 'text',
  mrn: 'text',
  object_kind: 'text',
  charge_code: 'text',
  charge_name: 'text',
  unit: 'text',
  order_type: 'text',
  subscription: 'boolean',
  sub_account: 'text',
  project: 'text',
  tags: 'jsonb',
  leads: 'boolean',
  cadence: 'text',
  bill_day: 'int',
  first_day: 'date',
  last_day: 'date',
  seed: 'int',
  cents: 'float8',
  quantity: 'float8',
  growth: 'float8',
  noise: 'float8',
  discount: 'float8',
  coupon: 'float8',
};

const columnNames = verbatim(Object.keys(columns).join(', '));
const columnTypes = joinSql(
  Object.entries(columns).map(([name, type]) => verbatim(`${name} ${type}`)),
  ', ',
);

/** What the accounts are charged for, one table; and the charges, day by day. Amounts are cents: whole numbers add up. */
export const chargeTables = [
  sql`create table if not exists items (
    id int generated always as identity primary key, account int not null references records (number) on delete cascade,
    ${columnTypes})`,
  sql`create index if not exists items_account on items (account)`,
  sql`create table if not exists charges (
    account int not null, day date not null, item int not null,
    price int not null, invoice int not null, coupon int not null, quantity float8 not null)`,
  sql`create index if not exists charges_account_day on charges (account, day)`,
  // How far an account's provider has posted charges, and the day from which its amounts grow.
  sql`create table if not exists postings (
    account int primary key references records (number) on delete cascade, since date not null, made date not null, until date not null)`,
];

/** How the months of a year compare, and January once more at the end. */
const season = sql`(array[0.95, 0.9, 0.93, 0.97, 1, 1.03, 0.99, 0.97, 1.02, 1.08, 1.24, 1.2, 0.95]::float8[])`;

export async function addItems(queries: Queries, account: number, items: BilledItem[]): Promise<void> {
  await queries.rows(sql`
    insert into items (account, ${columnNames})
    select ${account}, ${columnNames} from jsonb_to_recordset(${JSON.stringify(items)}::jsonb) as item (${columnTypes})`);
}

export const readItems = (queries: Queries, account: number): Promise<BilledItem[]> =>
  queries.rows(sql`select ${columnNames} from items where account = ${account} order by id`);

/** The account is charged from a day on; nothing is posted yet. */
export async function startPosting(queries: Queries, account: number, since: string, today: string): Promise<void> {
  await queries.rows(sql`
    insert into postings (account, since, made, until) values (${account}, ${since}, ${today}, ${addDays(since, -1)})`);
}

/**
 * Charges an account for the days after the last posted one up to `until`; false if there are none. An amount depends on
 * its item and its day alone, so that it doesn't matter in how many steps the days were made.
 */
export async function postCharges(database: Database, account: number, until: string): Promise<boolean> {
  return database.transaction(async queries => {
    // Another engine on the same database may be at it: its days are there once the lock is ours.
    const due = await queries.row<{ until: string }>(sql`
      select until from postings where account = ${account} and until < ${until} for update`);
    if (!due) return false;
    await insertCharges(queries, account, addDays(due.until, 1), until);
    await queries.rows(sql`update postings set until = ${until} where account = ${account}`);
    return true;
  });
}

/** Charges an account once more for what it lacks of days that had been posted, but for some items. */
export async function restoreCharges(
  queries: Queries,
  account: number,
  { start, end }: TimePeriod,
  skipped: readonly number[],
): Promise<void> {
  const posted = await queries.row<{ end: string }>(sql`
    select least(until, ${end}) as end from postings where account = ${account} for update`);
  if (!posted || start > posted.end) return;
  await insertCharges(
    queries,
    account,
    start,
    posted.end,
    sql`item.id <> all(${skipped}) and not exists (
      select from charges where charges.account = item.account and charges.day = days.day and charges.item = item.id)`,
  );
}

async function insertCharges(queries: Queries, account: number, start: string, end: string, wanted = sql`true`) {
  await queries.rows(sql`
    with days as (
      select day::date, extract(day from day) as number, extract(isodow from day) > 5 as weekend, day::date - date '2000-01-01' as count,
        -- From one month's level to the next day by day: a step would look like an anomaly.
        ${season}[extract(month from day)::int] + (${season}[extract(month from day)::int + 1] - ${season}[extract(month from day)::int])
          * (extract(day from day) - 1) / 30 as season
      -- Without a time zone: where summer time begins at midnight, the days after it would begin an hour late.
      from generate_series(${start}::timestamp, ${end}::timestamp, '1 day') as day
    )
    insert into charges
    select item.account, day, item.id, price, invoice, round(invoice * item.coupon), item.quantity * course
    from items as item
    join postings on postings.account = item.account
    join days on day between first_day and last_day
      and (cadence = 'day' or cadence = 'month' and number = bill_day or cadence = 'once' and day = first_day)
    cross join lateral (
      select power(1 + growth, (day - made) / 365.0)
        * case when noise > 0.1 then season * case when weekend then 1.24 else 1 end else 1 end
        * (1 + noise * ((hashint4(item.seed + count) & 1023) / 511.5 - 1)) as course
    ) as courses
    cross join lateral (select round(cents * course)::int as price) as prices
    cross join lateral (select round(price * (1 - item.discount))::int as invoice) as invoices
    where price <> 0 and item.account = ${account} and ${wanted}
      and not coalesce((select data -> 'missingDays' from records where number = ${account}), '[]') ? day::text
    order by day`);
}
