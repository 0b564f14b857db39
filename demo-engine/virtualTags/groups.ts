import { layoutOf } from '../allocation/rows.ts';
import { filterOf, itemsOf, type Item } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { listRecords, type Stored, type VTagGroupRecord } from '../records.ts';
import { sql, type Sql } from '../sql.ts';

/** Which value of a virtual tag an item has in the bills, and from when until when. */
export const taggedItemTable = sql`create table if not exists tagged_items (
  key_id text not null, item int not null references items on delete cascade, value_id text not null,
  since timestamptz not null, until timestamptz not null default 'infinity', primary key (key_id, item, since))`;

/** So long it takes to rewrite the bills of an account. */
export const applySeconds = 10;

export const always = sql`'-infinity'::timestamptz`;
export const atOnce = sql`now()`;
export const onceApplied = sql`now() + make_interval(secs => ${applySeconds})`;

/** What a unit is known by: a resource, or a combination of the account's dimensions. */
export function unitIdOf(account: Stored<'account'>, byDimList: boolean): (item: Item) => string {
  const { rowOf } = layoutOf(account, { mode: byDimList ? 'dim' : 'resource', key: '' });
  return item => rowOf(item)!;
}

/** Tells which value the groups of one key give to an account's items. A list goes before a condition. */
export function valueGiven(
  account: Stored<'account'>,
  groups: readonly VTagGroupRecord[],
): (item: Item) => string | undefined {
  const lists = [true, false].flatMap(byDimList => {
    const units = groups
      .filter(group => group.byDimList === byDimList)
      .flatMap(({ mrns, valId }) => mrns.map(mrn => [mrn, valId] as const));
    return units.length > 0 ? [{ values: new Map(units), idOf: unitIdOf(account, byDimList) }] : [];
  });
  const conditions = groups
    .filter(({ mrns }) => mrns.length === 0)
    .map(({ includes, valId }) => ({ matches: filterOf(includes), valId }));
  return item => {
    for (const { values, idOf } of lists) {
      const value = values.get(idOf(item));
      if (value !== undefined) return value;
    }
    return conditions.find(({ matches }) => matches(item))?.valId;
  };
}

export const groupsOf = (queries: Queries, accountId: string, keyId: string): Promise<Stored<'vtagGroup'>[]> =>
  listRecords(queries, 'vtagGroup', { having: { accountId, keyId } });

/** Has the bills follow the groups of a key from a moment on. Groups that failed or stopped are not in them. */
export async function writeIntoBills(
  queries: Queries,
  account: Stored<'account'>,
  keyId: string,
  moment: Sql,
): Promise<void> {
  const groups = await groupsOf(queries, account.id, keyId);
  const given = valueGiven(
    account,
    groups.map(({ data }) => data).filter(({ error, stoppedAfter }) => !error && stoppedAfter === null),
  );
  const items = await itemsOf(queries, [account.number]);
  const wanted = items.flatMap(item => {
    const value = given(item);
    return value === undefined ? [] : [{ item: item.id, value }];
  });
  const rows = sql`unnest(${wanted.map(({ item }) => item)}::int[], ${wanted.map(({ value }) => value)}::text[])`;
  // A value that another one is to follow later stays until then.
  await queries.rows(sql`
    update tagged_items set until = ${moment} from items
    where items.id = item and account = ${account.number} and key_id = ${keyId} and until > ${moment}
      and not (until = 'infinity' and (item, value_id) in (select * from ${rows}))
      and not exists (
        select 1 from tagged_items later where later.key_id = ${keyId} and later.item = tagged_items.item
          and later.since = tagged_items.until and (later.item, later.value_id) in (select * from ${rows}))`);
  await queries.rows(sql`delete from tagged_items where key_id = ${keyId} and until <= since`);
  await queries.rows(sql`
    insert into tagged_items (key_id, item, value_id, since)
    select ${keyId}, wanted.item, wanted.value, ${moment} from ${rows} as wanted (item, value)
    where not exists (
      select 1 from tagged_items known where key_id = ${keyId} and known.item = wanted.item and until = 'infinity')`);
}

/** How far a group has got into the bills, by the clock. */
export function progressOf({ data, updatedAt }: Stored<'vtagGroup'>, months: number, now: number) {
  const { error, stoppedAfter, saved } = data;
  if (error) return { status: 'Failed', error };
  const passed = (now - Date.parse(updatedAt)) / 1000 / applySeconds;
  const processed = stoppedAfter ?? (saved && passed < 1 ? Math.floor(passed * months) : undefined);
  return processed === undefined ? { status: 'Applied' } : { status: 'Updating', processed, totalCount: months };
}
