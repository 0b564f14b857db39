import type { TimePeriod } from '#common/billRecords.ts';
import { providerHas } from '#common/providerFeatures.ts';
import type { Database, Queries } from '../database.ts';
import { addDays, lastDayOf, listDays } from '../days.ts';
import { billsMonthsOnly } from '../providers.ts';
import type { Stored } from '../records.ts';
import { conflict } from '../router.ts';
import { addItems, forgetPostings } from '../sample/charges.ts';
import type { BilledItem } from '../sample/items.ts';
import { sql } from '../sql.ts';
import { tagNewItems } from '../virtualTags/groups.ts';
import { correctCharges, holdCharges } from './corrections.ts';
import { changeMissingDays, except } from './missingDays.ts';
import { leftAlone } from './syncCharges.ts';

/** What is told of a charge, and until when the like is expected: the rest says how a provider would go on charging it. */
type EnteredItem = Pick<
  BilledItem,
  | 'service_code'
  | 'service_name'
  | 'region_code'
  | 'region_name'
  | 'resource_id'
  | 'resource_name'
  | 'resource_type_code'
  | 'resource_type_name'
  | 'mrn'
  | 'charge_code'
  | 'charge_name'
  | 'unit'
  | 'order_type'
  | 'sub_account'
  | 'cadence'
  | 'last_day'
>;

/** A charge that a person brings, by hand or in a file. Amounts are cents of the account's currency. */
export type EnteredCharge = {
  item: EnteredItem;
  day: string;
  price: number;
  invoice: number;
  quantity: number;
  /** Of a report that was made before its month was invoiced. */
  isPreliminary?: boolean;
};

/** Takes charges as all that an account costs in their months up to today, unless one of them is locked. */
export async function enterCharges(
  { database, today }: { database: Database; today: string },
  stored: Stored<'account'>,
  charges: readonly EnteredCharge[],
): Promise<void> {
  const { number: account, data } = stored;
  const months = [...new Set(charges.map(({ day }) => day.slice(0, 7)))].sort();
  const locked = months.filter(month => data.locked || data.billLockMonthly?.includes(month));
  if (locked.length > 0) throw conflict(`Nothing was changed: the bill is locked for ${locked.join(', ')}`);
  await database.transaction(async queries => {
    // Two that didn't see each other's charges would leave both, and the month at twice its cost.
    await holdCharges(queries, account);
    await refuseCreditNotes(queries, account, charges);
    for (const month of months) {
      await deleteCharges(queries, account, { start: `${month}-01`, end: lastDayOf(month) });
    }
    const ids = await itemIds(queries, account, charges);
    const list = <Value>(pick: (charge: EnteredCharge) => Value) => charges.map(pick);
    await queries.rows(sql`
      insert into charges
      select ${account}, day, item, price, invoice, 0, quantity
      from unnest(${list(({ day }) => day)}::date[], ${list(({ item }) => ids.get(keyOf(item))!)}::int[],
        ${list(({ price }) => price)}::int[], ${list(({ invoice }) => invoice)}::int[],
        ${list(({ quantity }) => quantity)}::float8[]) as entered (day, item, price, invoice, quantity)`);
    const { skipped } = await leftAlone(queries, { number: account, data });
    for (const month of months) {
      await deleteCharges(queries, account, { start: `${month}-01`, end: lastDayOf(month) }, skipped);
    }
    await tagNewItems(queries, stored);
    await correctCharges(queries, account);
    await dateItems(queries, account);
    const toCome = daysToCome(stored, charges, today);
    await changeMissingDays(queries, stored.id, days => [...except(days, months), ...toCome]);
  });
}

/** Credits that come in a report of their own belong to costs that are there already: they would take their place. */
async function refuseCreditNotes(queries: Queries, account: number, charges: readonly EnteredCharge[]): Promise<void> {
  for (const [month, entered] of Map.groupBy(charges, ({ day }) => day.slice(0, 7))) {
    if (entered.some(({ invoice }) => invoice > 0) || entered.every(({ invoice }) => invoice === 0)) continue;
    const cost = await queries.row(sql`
      select 1 from charges where account = ${account} and invoice > 0
        and day between ${`${month}-01`} and ${lastDayOf(month)} limit 1`);
    if (!cost) continue;
    throw conflict(
      `Nothing was changed: of ${month} this report holds credits alone. Pack it into a ZIP file with the report of the month's costs`,
    );
  }
}

/**
 * The days of which reports can't tell yet, as they were made before the month was over. Amounts that are entered by hand are
 * for all of it.
 */
function daysToCome({ data }: Stored<'account'>, charges: readonly EnteredCharge[], today: string): string[] {
  if (billsMonthsOnly(data.type)) return [];
  return [...Map.groupBy(charges, ({ day }) => day.slice(0, 7))].flatMap(([month, entered]) => {
    // Purchases are invoiced at once, use when its month is over.
    const used = entered.filter(({ item }) => item.order_type.endsWith('Usage'));
    const days = [...new Set(used.map(({ day }) => day))].sort();
    // Some resellers' reports never name an invoice: there, only use that went on each day is likely to have gone on.
    const isSteady = days.length > 1 && listDays(days[0]!, days.at(-1)!).length === days.length;
    const isPreliminary = isSteady && used.every(charge => charge.isPreliminary);
    if (month !== today.slice(0, 7) && !isPreliminary) return [];
    const last = entered.reduce((latest, { day }) => (day > latest ? day : latest), '');
    return listDays(addDays(last, 1), lastDayOf(month));
  });
}

/** Forgets the charges of some items. */
export async function removeCharges(
  database: Database,
  account: number,
  period: TimePeriod,
  items: readonly number[],
): Promise<void> {
  await database.transaction(async queries => {
    await holdCharges(queries, account);
    await deleteCharges(queries, account, period, items);
    await correctCharges(queries, account);
    await dateItems(queries, account);
  });
}

/** Forgets all charges of some months. Until they are synced again nobody knows them: they weren't free. */
export async function purgeCharges(
  database: Database,
  { id, number, data }: Stored<'account'>,
  period: TimePeriod,
): Promise<void> {
  await database.transaction(async queries => {
    await holdCharges(queries, number);
    await deleteCharges(queries, number, period);
    await correctCharges(queries, number);
    await dateItems(queries, number);
    if (providerHas('unsynced', data.type)) {
      // A month without a report lacks no days of one.
      await changeMissingDays(queries, id, days => days.filter(day => day < period.start || day > period.end));
      return;
    }
    const forgotten = await forgetPostings(queries, number, period);
    await changeMissingDays(queries, id, days => [...days, ...forgotten]);
  });
}

async function deleteCharges(
  queries: Queries,
  account: number,
  { start, end }: TimePeriod,
  items?: readonly number[],
): Promise<void> {
  const chosen = items ? sql`item = any(${items})` : sql`true`;
  await queries.rows(sql`
    delete from charges where account = ${account} and day between ${start} and ${end} and ${chosen}`);
}

type Identity = Pick<EnteredItem, 'mrn' | 'charge_code' | 'order_type'>;

/** A credit or a fee for what is used is charged apart from its use. */
const keyOf = ({ mrn, charge_code, order_type }: Identity) => [mrn, charge_code, order_type].join('\n');

/** What has been charged before keeps its id, by which virtual tags and locked months know it. */
async function itemIds(
  queries: Queries,
  account: number,
  charges: readonly EnteredCharge[],
): Promise<Map<string, number>> {
  const stored = async () => {
    const rows = await queries.rows<Identity & { id: number }>(sql`
      select id, mrn, charge_code, order_type from items where account = ${account}`);
    return new Map(rows.map(row => [keyOf(row), row.id]));
  };
  const known = await stored();
  const added = Map.groupBy(
    charges.filter(({ item }) => !known.has(keyOf(item))),
    ({ item }) => keyOf(item),
  );
  if (added.size === 0) return known;
  const leading = new Set<string>();
  await addItems(
    queries,
    account,
    Array.from(added.values(), entered => {
      const { item } = entered[0]!;
      const leads = !leading.has(item.mrn);
      leading.add(item.mrn);
      return {
        ...item,
        ...neverCharged,
        leads,
        first_day: entered.map(({ day }) => day).sort()[0]!,
      };
    }),
  );
  return stored();
}

/** An amount that was entered by hand is for its month alone, and ends on the first day of it. */
const reported = sql`cents = 0 and extract(day from last_day) <> 1`;

/**
 * Has what reports tell of begin and end with its charges, as these come in any order. What was charged in the last two weeks
 * is expected to go on, and fees on the same date in the next month: reports have most on the first. One that most reported
 * months lack, such as a yearly one, isn't due then. Any other single charge, such as a purchase or its refund, doesn't come
 * again; use that began on the last day does.
 */
async function dateItems(queries: Queries, account: number): Promise<void> {
  await queries.rows(sql`
    with charged as (
      select item, min(day) as first, max(day) as last, max(max(day)) over () as latest, count(distinct day) as days,
        count(distinct extract(day from day)) = 1 and (count(distinct day) > 1 or extract(day from min(day)) = 1) as monthly,
        max(month) - min(month) > 2 * (count(distinct day) - 1) as seldom
      from (
        select item, day, dense_rank() over (order by date_trunc('month', day::timestamp)) as month
        from charges where account = ${account}
      ) as dated group by item
    )
    update items set first_day = first,
      cadence = case when monthly then 'month'
        when days = 1 and (last < latest or order_type ~ '^(Fee|Refund|Tax)$|Upfront') then 'once' else 'day' end,
      bill_day = case when monthly then extract(day from first) else 0 end,
      last_day = case when last > latest - case when monthly then 31 else 14 end and not (monthly and seldom)
        then date '2999-12-31'
        else (date_trunc('month', last::timestamp) + interval '1 month - 1 day')::date end
    from charged where id = item and ${reported}`);
  // What a wrong report alone has told of is not listed any more.
  await queries.rows(sql`
    update items set first_day = '2999-12-31'
    where account = ${account} and ${reported} and id not in (select item from billed_charges where account = ${account})`);
}

/** At no price nothing is ever charged by itself. */
const neverCharged = {
  bill_day: 0,
  object_kind: 'resource',
  subscription: false,
  project: 'unassigned',
  tags: {},
  seed: 0,
  cents: 0,
  quantity: 0,
  growth: 0,
  noise: 0,
  discount: 0,
  coupon: 0,
} as const;
