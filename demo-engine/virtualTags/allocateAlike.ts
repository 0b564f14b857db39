import { shareNewRows } from '../allocation/shareNewRows.ts';
import { itemsOf } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { findRecord, type Stored } from '../records.ts';
import { givenInBills } from './groups.ts';

/**
 * Has the organisations that go by a tag divide what is about to get one of its values, or to lose it, like all that is tagged
 * so already.
 */
export async function allocateAlike(queries: Queries, account: Stored<'account'>, keyId: string): Promise<void> {
  const tag = await findRecord(queries, 'vtag', keyId);
  if (!tag) return;
  const { key, values } = tag.data;
  const names = new Map(values.map(({ id, value }) => [id, value]));
  const given = await givenInBills(queries, account, keyId);
  const before = await itemsOf(queries, [account.number], [`vtag::${key}`]);
  const after = before.map(item => {
    const name = names.get(given(item) ?? '');
    return { ...item, virtualTags: name === undefined ? {} : { [key]: name } };
  });
  await shareNewRows(queries, account, key, { before, after });
}
