import { distinctNames } from '#common/distinctNames.ts';
import type { Queries } from '../database.ts';
import { postedSince, postedUntil } from '../sample/charges.ts';
import { sql } from '../sql.ts';
import type { Book, Source } from './book.ts';
import type { AccountRule } from './rules.ts';
import { everyNode, nodeIn } from './tree.ts';

/** An account that colleagues no longer share, and the cost centres that would bear its costs. */
export type Withdrawn = { accountId: string; name: string; since: string; until: string; unitIds: string[] };

/** `unreadable`: rules of accounts that can't be read. One's own were deleted on purpose. */
export async function withdrawnAccounts(
  { database, today }: Source,
  unreadable: readonly AccountRule[],
): Promise<Withdrawn[]> {
  const lent = unreadable
    .filter(({ rbacAccessId }) => rbacAccessId !== '')
    .map(({ accountId, shares }) => ({
      accountId,
      unitIds: [...new Set([...shares.values()].flat().map(({ unitId }) => unitId))],
    }))
    .filter(({ unitIds }) => unitIds.length > 0);
  if (lent.length === 0) return [];
  const names = await lastNames(
    database,
    lent.map(({ accountId }) => accountId),
  );
  const posted = await database.rows<{ id: string; since: string; until: string }>(sql`
    select id, ${postedSince} as since, ${postedUntil(today)} as until
    from records join postings on account = number where kind = 'account' and id = any(${[...names.keys()]})`);
  const periods = new Map(posted.map(({ id, since, until }) => [id, { since, until }]));
  return lent.map(({ accountId, unitIds }) => ({
    accountId,
    name: names.get(accountId) ?? accountId,
    // Of what its owner has deleted nobody knows any more when it had costs.
    ...(periods.get(accountId) ?? { since: '', until: today }),
    unitIds,
  }));
}

/** What accounts are called that can't be read: as they are, or as a locked month knew them before they were deleted. */
export async function lastNames(queries: Queries, accountIds: readonly string[]): Promise<Map<string, string>> {
  if (accountIds.length === 0) return new Map();
  const known = await queries.rows<{ id: string; name: string }>(sql`
    select id, data ->> 'name' as name from records where kind = 'account' and id = any(${accountIds})`);
  const names = new Map(known.map(({ id, name }) => [id, name]));
  const deleted = accountIds.filter(id => !names.has(id));
  if (deleted.length === 0) return names;
  const kept = await queries.rows<{ id: string; name: string }>(sql`
    select entry ->> 'accountId' as id, entry #>> '{account,data,name}' as name
    from ruleset_months, jsonb_array_elements(book -> 'entries') as entry
    where locked and entry ->> 'accountId' = any(${deleted}) order by month`);
  for (const { id, name } of kept) names.set(id, name);
  return names;
}

/** The names of those whose costs a cost centre, with all below it, lacks in a month. */
export function withdrawnIn({ tree, withdrawn = [] }: Book, unitId: string, month: string): string[] {
  if (withdrawn.length === 0) return [];
  const unit = nodeIn(tree, unitId);
  const below = new Set(unit && everyNode(unit).map(({ id }) => id));
  const lacking = withdrawn.filter(
    ({ since, until, unitIds }) =>
      since.slice(0, 7) <= month && month <= until.slice(0, 7) && unitIds.some(id => below.has(id)),
  );
  const names = distinctNames(lacking.map(({ accountId: id, name }) => ({ id, name })));
  return [...names.values()];
}
