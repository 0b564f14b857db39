// Whatever else names a virtual tag follows its names. Where a tag or value is gone, a filter by it finds nothing.
import type { DimensionFilter } from '#common/billRecords.ts';
import { layoutOf } from '../allocation/rows.ts';
import { itemsOf } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { panelsIn } from '../panels.ts';
import { changeRecord, findRecord, listRecords } from '../records.ts';
import { sql } from '../sql.ts';

export async function renameMentionedKey(queries: Queries, from: string, to: string): Promise<void> {
  // The quotes belong to what is replaced, so that renaming env leaves a key such as env2 alone.
  // The second pair in the loop below is for nested JSON: there "vtag::env" reads \"vtag::env\".
  const names = [from, to].map(name => JSON.stringify(`vtag::${name}`));
  // Panels and the filters of detection parameters are kept as JSON in a text, where quotes have a backslash.
  for (const [old, renamed] of [names, names.map(name => JSON.stringify(name).slice(1, -1))]) {
    await queries.rows(sql`
      update records set data = replace(data::text, ${old}, ${renamed})::jsonb where strpos(data::text, ${old}) > 0`);
  }
  // Here the key stands bare, without the vtag prefix.
  await queries.rows(sql`update bound_accounts set key = ${to} where mode = 'vtag' and key = ${from}`);
}

/**
 * The key is the tag's present name, and the items must still show the old value: the last step
 * finds rows by it and would move no shares if they had the new one already.
 */
export async function renameMentionedValue(queries: Queries, key: string, from: string, to: string): Promise<void> {
  const name = `vtag::${key}`;
  // Changes only filters with this key, so the same word under another key stays. Renaming a to c
  // turns the values a, b into c, b.
  const renamed = (json: string): object =>
    JSON.parse(json, (_field, value: Partial<DimensionFilter> | null) =>
      value?.key === name && value.values
        ? { ...value, values: value.values.map(each => (each === from ? to : each)) }
        : value,
    ) as object;
  for (const kind of ['budget', 'grant', 'alertSubscription'] as const) {
    for (const { id, data } of await listRecords(queries, kind)) {
      const json = JSON.stringify(data);
      if (json.includes(JSON.stringify(name))) await changeRecord(queries, kind, id, renamed(json));
    }
  }
  for (const { id, data } of await listRecords(queries, 'dashboard')) {
    // Panels are a text within the record, so the quoted name is looked for in that text, and the
    // result goes back as text.
    if (!data.panels.includes(JSON.stringify(name)) || !panelsIn(data.panels)) continue;
    await changeRecord(queries, 'dashboard', id, { panels: JSON.stringify(renamed(data.panels)) });
  }
  // These records hold a single value beside their groupBy instead of a list, so one field is
  // overwritten in SQL.
  for (const [kind, field] of [
    ['override', 'groupKey'],
    ['anomalyParams', 'group'],
  ]) {
    await queries.rows(sql`
      update records set data = data || jsonb_build_object(${field}::text, ${to}::text)
      where kind = ${kind} and data ->> 'groupBy' = ${`vtag::${key}`} and data ->> ${field} = ${from}`);
  }
  // The rows of a bill go by their values, and their shares go with them.
  const bound = await queries.rows<{ accountId: string }>(sql`
    select distinct account_id as "accountId" from bound_accounts where mode = 'vtag' and key = ${key}`);
  for (const { accountId } of bound) {
    const account = await findRecord(queries, 'account', accountId);
    if (!account) continue;
    const { rowOf } = layoutOf(account, { mode: 'vtag', key });
    const items = await itemsOf(queries, [account.number], [`vtag::${key}`]);
    // Pairs the id of a row with the one it has under the new name. Items of the same row give the
    // same pair, which the map keeps once.
    const rows = new Map(
      items
        .filter(({ virtualTags }) => virtualTags[key] === from)
        .map(item => [rowOf(item), rowOf({ ...item, virtualTags: { ...item.virtualTags, [key]: to } })]),
    );
    await queries.rows(sql`
      update shares set row_id = renamed.new from unnest(${[...rows.keys()]}::text[], ${[...rows.values()]}::text[]) as renamed (old, new)
      where account_id = ${accountId} and row_id = renamed.old`);
  }
}
