import { isDeepStrictEqual } from 'node:util';
import { dimensionOf, type Item } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import type { Stored } from '../records.ts';
import { sql } from '../sql.ts';
import { layoutOf } from './rows.ts';
import { holdRuleset, lockedCopy, monthRules, setShares } from './rules.ts';

/**
 * What gets a virtual tag's value goes to those who bear all else that has it: their bills and budgets would lack it without a
 * word. Where that isn't divided alike, somebody has to decide.
 */
export async function shareNewRows(
  queries: Queries,
  account: Stored<'account'>,
  key: string,
  { before, after }: { before: readonly Item[]; after: readonly Item[] },
): Promise<void> {
  const basis = { mode: 'vtag', key } as const;
  // A month that was locked has given nothing of it to anybody: once it is unlocked, it follows what is decided until then.
  const months = await queries.rows<{ rulesetId: string; month: string }>(sql`
    select distinct ruleset_id as "rulesetId", month from bound_accounts
    where account_id = ${account.id} and mode = ${basis.mode} and key = ${key} and month not like ${lockedCopy('%')}
    order by 1, 2`);
  if (months.length === 0) return;
  const { groupBy, rowOf } = layoutOf(account, basis);
  const value = dimensionOf(groupBy);
  const rowsByValue = (items: readonly Item[]) => {
    const groups = Map.groupBy(items, item => value(item).key);
    return new Map([...groups].map(([name, own]) => [name, new Set(own.map(item => rowOf(item)!))]));
  };
  const known = rowsByValue(before);
  const grown = [...rowsByValue(after)].flatMap(([name, rows]) => {
    const old = known.get(name) ?? new Set();
    const added = rows.difference(old);
    return old.size > 0 && added.size > 0 ? [{ old: [...old], added: [...added] }] : [];
  });
  if (grown.length === 0) return;
  for (const { rulesetId, month } of months) {
    await holdRuleset(queries, rulesetId);
    for (const rule of await monthRules(queries, rulesetId, month, account.id)) {
      if (rule.mode !== basis.mode || rule.key !== key) continue;
      for (const { old, added } of grown) {
        const [shares, ...others] = old.map(row => rule.shares.get(row));
        if (!shares || !others.every(other => isDeepStrictEqual(other, shares))) continue;
        // What had the value before may have been given to somebody else.
        const free = added.filter(row => !rule.shares.has(row));
        await setShares(queries, { rulesetId, month, account: rule }, free, shares);
      }
    }
  }
}
