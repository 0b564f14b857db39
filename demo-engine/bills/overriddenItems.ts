import type { Queries } from '../database.ts';
import type { OverrideRecord } from '../records.ts';
import { dimensionOf, filterOf, itemsOf, namesIn } from './items.ts';

/** What an entered amount stands for. */
export async function overriddenItems(queries: Queries, account: number, entered: OverrideRecord): Promise<number[]> {
  const { groupBy, groupKey, includes, items } = entered;
  if (items) return items;
  const dimension = dimensionOf(groupBy);
  const isChosen = filterOf(includes);
  const all = await itemsOf(queries, [account], namesIn(groupBy, includes));
  return all.filter(item => isChosen(item) && dimension(item).key === groupKey).map(({ id }) => id);
}
