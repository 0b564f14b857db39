/*
 * Resolves an entered amount to the ids of the items it covers: its own stored list where it has
 * one, otherwise the chosen items whose dimension key equals its group key.
 */
import type { Queries } from '../database.ts';
import type { OverrideRecord } from '../records.ts';
import { chosenItems, dimensionOf } from './items.ts';

/** What an entered amount stands for. */
export async function overriddenItems(queries: Queries, account: number, entered: OverrideRecord): Promise<number[]> {
  const { groupBy, groupKey, includes, items } = entered;
  if (items) return items;
  const dimension = dimensionOf(groupBy);
  const chosen = await chosenItems(queries, account, { groupBy, includes });
  return chosen.filter(item => dimension(item).key === groupKey).map(({ id }) => id);
}
