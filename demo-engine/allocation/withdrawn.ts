import type { UBill } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { isNarrowed } from '../access.ts';
import type { Queries } from '../database.ts';
import { postedSince, postedUntil } from '../sample/charges.ts';
import { sql } from '../sql.ts';
import type { Book, Entry, Source } from './book.ts';
import { type AccountRule, isSame } from './rules.ts';
import { everyNode, nodeIn } from './tree.ts';

/** An account that colleagues no longer share, or not all of it, and the cost centres that would bear its costs. */
export type Withdrawn = {
  accountId: string;
  name: string;
  since: string;
  until: string;
  unitIds: string[];
  /** Some of its costs are shared. */
  isPart?: boolean;
};

/** `readable`: what can be read of the rules' accounts. Of the others one's own were deleted on purpose. */
export async function withdrawnAccounts(
  { database, today }: Source,
  rules: readonly AccountRule[],
  readable: readonly Entry[],
): Promise<Withdrawn[]> {
  const lent = rules
    .filter(({ rbacAccessId }) => rbacAccessId !== '')
    .map(rule => ({ ...rule, entry: readable.find(entry => isSame(entry, rule)) }))
    .filter(({ entry }) => !entry || isNarrowed({ narrowing: entry.includes ?? {} }))
    .map(({ accountId, shares, entry }) => ({
      accountId,
      unitIds: [...new Set([...shares.values()].flat().map(({ unitId }) => unitId))],
      ...(entry && { isPart: true }),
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
  return lent.map(account => ({
    ...account,
    name: names.get(account.accountId) ?? account.accountId,
    ...(periods.get(account.accountId) ?? { since: '', until: today }),
  }));
}

/** What accounts are called that can't be read, or were called before they were deleted. */
export async function lastNames(queries: Queries, accountIds: readonly string[]): Promise<Map<string, string>> {
  const known = await queries.rows<{ id: string; name: string }>(sql`
    select id, data ->> 'name' as name from records where kind in ('account', 'formerAccount') and id = any(${accountIds})`);
  return new Map(known.map(({ id, name }) => [id, name]));
}

/** Names the accounts of which a bill of a month, or of a day in it, lacks all costs or some, since no more is shared. */
export function unsharedIn(
  { tree, withdrawn = [] }: Book,
  { id, timestamp, billByAccount }: UBill,
): Pick<UBill, 'withdrawnAccounts' | 'partAccounts'> {
  const unit = nodeIn(tree, id);
  const below = new Set(unit && everyNode(unit).map(node => node.id));
  const month = timestamp.slice(0, 7);
  const lacking = withdrawn.filter(
    ({ since, until, unitIds }) =>
      since.slice(0, 7) <= month && month <= until.slice(0, 7) && unitIds.some(unitId => below.has(unitId)),
  );
  // A part that has cost nothing is in no bill.
  const accounts = [...(billByAccount ?? []).map(account => ({ ...account, name: account.accountName })), ...lacking];
  const names = distinctNames(accounts.map(({ accountId, name }) => ({ id: accountId, name })));
  const namesOf = (found: readonly { accountId: string }[]) => [
    ...new Set(found.map(({ accountId }) => names.get(accountId)!)),
  ];
  const withdrawnAccounts = namesOf(lacking.filter(({ isPart }) => !isPart));
  const partAccounts = namesOf(accounts.filter(({ isPart }) => isPart));
  return {
    ...(withdrawnAccounts.length > 0 && { withdrawnAccounts }),
    ...(partAccounts.length > 0 && { partAccounts }),
  };
}
