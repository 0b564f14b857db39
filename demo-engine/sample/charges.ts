import type { TimePeriod } from '#common/billRecords.ts';
import { providerHas, providersWith } from '#common/providerFeatures.ts';
import type { Queries } from '../database.ts';
import { addDays, listDays } from '../days.ts';
import { joinSql, sql, verbatim } from '../sql.ts';
import type { BilledItem } from './items.ts';

/** People bring their bills as files. */
const uploaded = [...providersWith('unsynced')].filter(type => !providerHas('manual', type));

/** Whether an account's bills come in reports that people upload. */
export const isUploaded = (type: string): boolean => uploaded.includes(type);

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
 * Has the next sync bring the charges of the latest month once more, where all of them were deleted. Resolves to the days
 * before it that were posted: those come only when their month is asked for.
 */
export async function forgetPostings(queries: Queries, account: number, { start, end }: TimePeriod): Promise<string[]> {
  await queries.rows(sql`
    update postings set until = greatest(since, ${start}, date_trunc('month', until::timestamp)::date) - 1
    where account = ${account} and until between ${start} and ${end}`);
  const posted = await queries.row<{ start: string; end: string }>(sql`
    select greatest(since, ${start}) as start, least(until, ${end}) as end from postings where account = ${account}`);
  return posted ? listDays(posted.start, posted.end) : [];
}

/** The first day of which an account's charges are known. What is entered by hand begins with any month. */
export const postedSince = sql`
  coalesce((select min(day) from charges where charges.account = postings.account), since)`;

/**
 * The last day of which an account's charges are known; before its first one where there are none, as none were entered.
 * A report that was uploaded within a month tells nothing of the days after it, also when the month is over.
 */
export const postedUntil = (today: string) => sql`
  case when not exists (select from charges where charges.account = postings.account) then since - 1
    when data ->> 'type' = any(${uploaded}::text[]) then (
      select least(until, case when month_end < ${today}::date and not coalesce(data -> 'missingDays', '[]') ? month_end::text
        then month_end else last end)
      from (select max(day) as last, (date_trunc('month', max(day)::timestamp) + interval '1 month - 1 day')::date as month_end
        from charges where charges.account = postings.account) as charged)
    else least(until, ${today}::date - coalesce((data ->> 'lag')::int, 0)) end`;

/** Items and months, YYYY-MM, for which nothing new is charged. */
export type LeftAlone = { skipped: readonly number[]; locked: readonly string[] };

/**
 * Charges an account for the days after the last posted one up to `until`, in a transaction; false if there are none. An
 * amount depends on its item and its day alone, so that it doesn't matter in how many steps the days were made.
 */
export async function postCharges(
  queries: Queries,
  account: number,
  until: string,
  { skipped, locked }: LeftAlone,
): Promise<boolean> {
  // Another engine on the same database may be at it: its days are there once the lock is ours.
  const due = await queries.row<{ until: string }>(sql`
    select until from postings where account = ${account} and until < ${until} for update`);
  if (!due) return false;
  const wanted = sql`item.id <> all(${skipped}::int[]) and to_char(day, 'YYYY-MM') <> all(${locked}::text[])`;
  await insertCharges(queries, account, addDays(due.until, 1), until, wanted);
  await queries.rows(sql`update postings set until = ${until} where account = ${account}`);
  return true;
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
