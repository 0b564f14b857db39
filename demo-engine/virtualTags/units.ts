import type { BillIncludes, Dimension } from '#common/billRecords.ts';
import { isChargedIn, lastMonthOf } from '../allocation/editedRows.ts';
import { layoutOf } from '../allocation/rows.ts';
import { chosenItems, postedOf } from '../bills/breakdown.ts';
import { itemsOf, type Item } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { listRecords, type Stored } from '../records.ts';
import { unitIdOf, valueGiven } from './groups.ts';

/** What can be given a value: a resource of an account, or a combination of its dimensions. */
export type Unit = {
  id: string;
  items: Item[];
  dims: Dimension[];
  /** In which it was charged last. */
  lastMonth: string;
};

export const isByDimension = ({ data }: Stored<'account'>, keyId: string) =>
  data.ext?.vtagKeyMode?.[keyId] !== 'resource';

/** The units of an account that pass some filters: all there have ever been, or those charged in a month. */
export async function unitsOf(
  { database, today }: { database: Queries; today: string },
  account: Stored<'account'>,
  { byDimList, month, includes }: { byDimList: boolean; month: string; includes: BillIncludes },
): Promise<Unit[]> {
  const [items, posted] = await Promise.all([
    chosenItems(database, account.number, { includes }),
    postedOf(database, account.number, today),
  ]);
  if (!posted) return [];
  const { until } = posted;
  const { dimsOf } = layoutOf(account, { mode: 'dim', key: '' });
  const idOf = unitIdOf(account, byDimList);
  const charged = items.filter(item => item.firstDay <= until && (!month || isChargedIn(item, month, until)));
  return [...Map.groupBy(charged, idOf)].map(([id, list]) => ({
    id,
    items: list,
    dims: dimsOf(list[0]!),
    lastMonth: list.reduce((last, item) => {
      const own = lastMonthOf(item, until);
      return own > last ? own : last;
    }, ''),
  }));
}

/** The values that an account's units have by the groups, whether or not the bills have them yet. */
export async function unitValues(
  queries: Queries,
  account: Stored<'account'>,
  byDimList: boolean,
): Promise<{ keyId: string; valueOf: (unitId: string) => string | undefined }[]> {
  const [items, groups] = await Promise.all([
    itemsOf(queries, [account.number]),
    listRecords(queries, 'vtagGroup', { having: { accountId: account.id } }),
  ]);
  const units = Map.groupBy(items, unitIdOf(account, byDimList));
  return [...Map.groupBy(groups, ({ data }) => data.keyId)].map(([keyId, own]) => {
    const given = valueGiven(
      account,
      own.map(({ data }) => data),
    );
    // Where only a part of a combination has a value, or its parts have several, the most frequent one stands for it.
    return { keyId, valueOf: unitId => mostFrequent((units.get(unitId) ?? []).flatMap(item => given(item) ?? [])) };
  });
}

export function mostFrequent(values: readonly string[]): string | undefined {
  const counts = [...Map.groupBy(values, value => value)].map(([value, { length }]) => ({ value, length }));
  return counts.toSorted((one, other) => other.length - one.length)[0]?.value;
}
