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

type UnitValues = {
  keyId: string;
  /** None for a combination of which some costs have no value: these are still to be given one. */
  valueOf: (unitId: string) => string | undefined;
  /** The same where a value for some of the costs is enough. */
  partValueOf: (unitId: string) => string | undefined;
};

/** The values that an account's units have by the groups, whether or not the bills have them yet. */
export async function unitValues(
  { database, today }: { database: Queries; today: string },
  account: Stored<'account'>,
  byDimList: boolean,
): Promise<UnitValues[]> {
  const [items, groups, posted] = await Promise.all([
    itemsOf(database, [account.number]),
    listRecords(database, 'vtagGroup', { having: { accountId: account.id } }),
    postedOf(database, account.number, today),
  ]);
  const charged = items.filter(({ firstDay }) => posted && firstDay <= posted.until);
  const units = Map.groupBy(charged, unitIdOf(account, byDimList));
  return [...Map.groupBy(groups, ({ data }) => data.keyId)].map(([keyId, own]) => {
    const given = valueGiven(
      account,
      own.map(({ data }) => data),
    );
    // Where the parts of a combination have several values, the most frequent one stands for it.
    const partValueOf = (unitId: string) => mostFrequent((units.get(unitId) ?? []).flatMap(item => given(item) ?? []));
    const isWhole = (unitId: string) => (units.get(unitId) ?? []).every(item => given(item) !== undefined);
    return { keyId, partValueOf, valueOf: unitId => (isWhole(unitId) ? partValueOf(unitId) : undefined) };
  });
}

export function mostFrequent(values: readonly string[]): string | undefined {
  const counts = [...Map.groupBy(values, value => value)].map(([value, { length }]) => ({ value, length }));
  return counts.toSorted((one, other) => other.length - one.length)[0]?.value;
}
