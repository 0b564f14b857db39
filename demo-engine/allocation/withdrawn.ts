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
  const ids = lent.map(({ accountId }) => accountId);
  const names = await lastNames(database, ids);
  const posted = await database.rows<{ id: string; since: string; until: string }>(sql`
    select id, ${postedSince} as since, ${postedUntil(today)} as until
    from records join postings on account = number where kind = 'account' and id = any(${ids})
    union all select id, (data ->> 'since')::date, (data ->> 'until')::date from records
    where kind = 'formerAccount' and id = any(${ids}) and data ? 'since'`);
  const periods = new Map(posted.map(({ id, since, until }) => [id, { since, until }]));
  return lent.map(({ accountId, unitIds }) => ({
    accountId,
    name: names.get(accountId) ?? accountId,
    ...(periods.get(accountId) ?? { since: '', until: today }),
    unitIds,
  }));
}

/** What accounts are called that can't be read, or were called before they were deleted. */
export async function lastNames(queries: Queries, accountIds: readonly string[]): Promise<Map<string, string>> {
  const known = await queries.rows<{ id: string; name: string }>(sql`
    select id, data ->> 'name' as name from records where kind in ('account', 'formerAccount') and id = any(${accountIds})`);
  return new Map(known.map(({ id, name }) => [id, name]));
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
