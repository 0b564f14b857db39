import type { TimePeriod } from '#common/billRecords.ts';
import type { Database, Queries } from '../database.ts';
import { lastDayOf } from '../days.ts';
import type { Stored } from '../records.ts';
import { conflict } from '../router.ts';
import { addItems } from '../sample/charges.ts';
import type { BilledItem } from '../sample/items.ts';
import { sql } from '../sql.ts';
import { correctCharges } from '../bills/corrections.ts';

/** What is told of a charge: the rest says how a provider would go on charging it. */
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
>;

/** A charge that a person brings, by hand or in a file. Amounts are cents of the account's currency. */
export type EnteredCharge = { item: EnteredItem; day: string; price: number; invoice: number; quantity: number };

/** Takes charges as all that an account costs in their months, unless one of them is locked. */
export async function enterCharges(
  database: Database,
  { number: account, data }: Stored<'account'>,
  charges: readonly EnteredCharge[],
): Promise<void> {
  const months = [...new Set(charges.map(({ day }) => day.slice(0, 7)))].sort();
  const locked = months.filter(month => data.locked || data.billLockMonthly?.includes(month));
  if (locked.length > 0) throw conflict(`Nothing was changed: the bill is locked for ${locked.join(', ')}`);
  await database.transaction(async queries => {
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
        ${list(({ quantity }) => quantity)}::float4[]) as entered (day, item, price, invoice, quantity)`);
    await correctCharges(queries, account);
  });
}

/** Forgets the charges of some items, or all of them. */
export async function removeCharges(
  database: Database,
  account: number,
  period: TimePeriod,
  items?: readonly number[],
): Promise<void> {
  await database.transaction(async queries => {
    await deleteCharges(queries, account, period, items);
    await correctCharges(queries, account);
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

const keyOf = ({ mrn, charge_code }: Pick<EnteredItem, 'mrn' | 'charge_code'>) => `${mrn}\n${charge_code}`;

/** What has been charged before keeps its id, by which virtual tags and locked months know it. */
async function itemIds(
  queries: Queries,
  account: number,
  charges: readonly EnteredCharge[],
): Promise<Map<string, number>> {
  const stored = async () => {
    const rows = await queries.rows<{ id: number; mrn: string; charge_code: string }>(sql`
      select id, mrn, charge_code from items where account = ${account}`);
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
      const days = entered.map(({ day }) => day).sort();
      const leads = !leading.has(item.mrn);
      leading.add(item.mrn);
      return {
        ...item,
        ...neverCharged,
        leads,
        first_day: days[0]!,
        last_day: days.at(-1)!,
      };
    }),
  );
  return stored();
}

/** No day has this number, so that nothing is ever charged by itself. */
const neverCharged = {
  cadence: 'month',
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
