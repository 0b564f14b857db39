import { isDeepStrictEqual } from 'node:util';
import type { Database, Queries } from '../database.ts';
import { conflict } from '../router.ts';
import { sql } from '../sql.ts';

/** The month of the rule that holds for every month without a split of its own. */
export const general = '';

export type Basis = 'dim' | 'tag' | 'vtag' | 'resource';

export type Share = { unitId: string; coverage: number };

/** How much of a row its cost centres bear together. */
export const shareOf = (shares: readonly Share[]): number =>
  Math.min(
    1,
    shares.reduce((sum, { coverage }) => sum + coverage, 0),
  );

/** An account of a ruleset, with the grant through which a shared one is read. */
export type RuledAccount = { accountId: string; rbacAccessId: string };

export type Binding = RuledAccount & { mode: Basis; key: string };

/** How one account is divided: the shares of its rows, by row id. Rows without any are missing. */
export type AccountRule = Binding & { shares: ReadonlyMap<string, Share[]> };

export type RulesetMonth = { month: string; custom: boolean; locked: boolean; kept?: boolean };

export function listMonths(queries: Queries, rulesetId: string): Promise<RulesetMonth[]> {
  return queries.rows(sql`
    select month, custom, locked, kept from ruleset_months
    where ruleset_id = ${rulesetId} and (custom or locked or kept) order by month`);
}

export function listBindings(queries: Queries, rulesetId: string, month: string): Promise<Binding[]> {
  return queries.rows(sql`
    select account_id as "accountId", access_id as "rbacAccessId", mode, key from bound_accounts
    where ruleset_id = ${rulesetId} and month = ${month} order by number`);
}

/** The rules in force in a month. A month's own split covers the accounts that it has a copy of. */
export async function readRules(queries: Queries, rulesetId: string, month: string): Promise<AccountRule[]> {
  const custom = month !== general && (await monthOf(queries, rulesetId, month)).custom;
  const [rules, own] = await Promise.all([
    monthRules(queries, rulesetId, general),
    custom ? monthRules(queries, rulesetId, month) : [],
  ]);
  return rules.map(rule => {
    const copy = own.find(each => isSame(each, rule));
    // What is divided by resource is divided alike in every month.
    return copy && copy.mode !== 'resource' && rule.mode !== 'resource' ? copy : rule;
  });
}

/** `accountId`: leaves all other accounts out. */
export async function monthRules(
  queries: Queries,
  rulesetId: string,
  month: string,
  accountId?: string,
): Promise<AccountRule[]> {
  const chosen = accountId === undefined ? sql`` : sql`and account_id = ${accountId}`;
  const [bindings, shares] = await Promise.all([
    listBindings(queries, rulesetId, month),
    queries.rows<RuledAccount & Share & { rowId: string }>(sql`
      select account_id as "accountId", access_id as "rbacAccessId", row_id as "rowId", unit_id as "unitId", coverage
      from shares where ruleset_id = ${rulesetId} and month = ${month} ${chosen} order by row_id, coverage desc, unit_id`),
  ]);
  const byAccount = Map.groupBy(shares, accountKey);
  const wanted = accountId === undefined ? bindings : bindings.filter(binding => binding.accountId === accountId);
  return wanted.map(binding => {
    const rows = new Map<string, Share[]>();
    for (const { rowId, unitId, coverage } of byAccount.get(accountKey(binding)) ?? []) {
      const known = rows.get(rowId);
      if (known) known.push({ unitId, coverage });
      else rows.set(rowId, [{ unitId, coverage }]);
    }
    return { ...binding, shares: rows };
  });
}

export const accountKey = ({ accountId, rbacAccessId }: RuledAccount) => `${accountId}::${rbacAccessId}`;

export const isSame = (one: RuledAccount, other: RuledAccount) => accountKey(one) === accountKey(other);

/** Changes of one ruleset come one after the other, whoever makes them. */
export function changeRules<Result>(
  database: Database,
  rulesetId: string,
  work: (queries: Queries) => Promise<Result>,
): Promise<Result> {
  return database.transaction(async queries => {
    await holdRuleset(queries, rulesetId);
    return work(queries);
  });
}

/** Others who change the ruleset wait until the end of the transaction. */
export const holdRuleset = (queries: Queries, rulesetId: string) =>
  queries.rows(sql`select 1 from records where kind = 'ruleset' and id = ${rulesetId} for update`);

export async function monthOf(queries: Queries, rulesetId: string, month: string): Promise<RulesetMonth> {
  const row = await queries.row<RulesetMonth>(sql`
    select month, custom, locked from ruleset_months where ruleset_id = ${rulesetId} and month = ${month}`);
  return row ?? { month, custom: false, locked: false };
}

export async function refuseLocked(queries: Queries, rulesetId: string, month: string): Promise<void> {
  if (month !== general && (await monthOf(queries, rulesetId, month)).locked) {
    throw conflict(`${month} is locked: its allocation can't be changed`);
  }
}

/** `joined`: the day, where it isn't there from the start. */
export async function bindAccount(
  queries: Queries,
  rulesetId: string,
  account: RuledAccount,
  joined: string | null = null,
): Promise<void> {
  await queries.rows(sql`
    insert into bound_accounts (ruleset_id, month, account_id, access_id, mode, key, joined)
    values (${rulesetId}, ${general}, ${account.accountId}, ${account.rbacAccessId}, 'dim', '', ${joined})
    on conflict do nothing`);
}

/** The account is read through another share from now on, and divided as before. */
export async function rebindAccount(
  queries: Queries,
  rulesetId: string,
  { accountId, rbacAccessId }: RuledAccount,
  next: string,
): Promise<void> {
  for (const table of [sql`shares`, sql`bound_accounts`]) {
    await queries.rows(sql`
      update ${table} set access_id = ${next}
      where ruleset_id = ${rulesetId} and account_id = ${accountId} and access_id = ${rbacAccessId}`);
  }
}

/** Takes the account out of the ruleset, with its shares of every month that isn't locked. */
export async function releaseAccount(queries: Queries, rulesetId: string, account: RuledAccount): Promise<void> {
  const { accountId, rbacAccessId } = account;
  for (const table of [sql`shares`, sql`bound_accounts`]) {
    await queries.rows(sql`
      delete from ${table} where ruleset_id = ${rulesetId} and account_id = ${accountId} and access_id = ${rbacAccessId}`);
  }
}

/** Divides the account by something else, which leaves none of its shares. */
export async function changeBasis(
  queries: Queries,
  rulesetId: string,
  { accountId, rbacAccessId, mode, key }: Binding,
): Promise<void> {
  const account = sql`
    ruleset_id = ${rulesetId} and month = ${general} and account_id = ${accountId} and access_id = ${rbacAccessId}`;
  await queries.rows(sql`update bound_accounts set mode = ${mode}, key = ${key} where ${account}`);
  await queries.rows(sql`delete from shares where ${account}`);
}

/** Gives the month a split of its own: the one that was put away, else a copy of the general rule. */
export async function setApart(queries: Queries, rulesetId: string, month: string): Promise<void> {
  const known = await queries.row<{ kept: boolean }>(sql`
    select kept from ruleset_months where ruleset_id = ${rulesetId} and month = ${month}`);
  const own = known?.kept ? await listBindings(queries, rulesetId, month) : [];
  for (const binding of await listBindings(queries, rulesetId, general)) {
    // What was put away lacks the accounts that have joined since.
    if (!own.some(kept => isSame(kept, binding))) await copyRule(queries, rulesetId, month, binding);
  }
  await queries.rows(sql`
    insert into ruleset_months (ruleset_id, month, custom, kept) values (${rulesetId}, ${month}, true, true)
    on conflict (ruleset_id, month) do update set custom = true, kept = true`);
}

export async function putAway(queries: Queries, rulesetId: string, month: string): Promise<void> {
  await queries.rows(sql`
    update ruleset_months set custom = false where ruleset_id = ${rulesetId} and month = ${month}`);
}

/** Where a locked month keeps the general rule of the day on which it was locked. */
export const lockedCopy = (month: string) => `${month} locked`;

export async function keepGeneralRule(queries: Queries, rulesetId: string, month: string): Promise<void> {
  if (!(await monthOf(queries, rulesetId, month)).custom) await copyRules(queries, rulesetId, lockedCopy(month));
}

/**
 * The month goes on with the general rule that it was locked with, as a split of its own, if that has changed since for any
 * who bore something: who unlocks it to add a late bill doesn't mean to divide all others anew. What nobody bore and was given
 * away since holds, as the costs that the late bill brings; if that is all, what it was can be had back. Else the month keeps
 * the split that it may have had before.
 */
export async function keepLockedRule(queries: Queries, rulesetId: string, month: string): Promise<void> {
  const [then, now] = await Promise.all([
    monthRules(queries, rulesetId, lockedCopy(month)),
    monthRules(queries, rulesetId, general),
  ]);
  // What is divided by resource is no month's own.
  const changed = then.filter(rule => rule.mode !== 'resource' && !now.some(other => isDeepStrictEqual(other, rule)));
  for (const table of [sql`shares`, sql`bound_accounts`]) {
    const copy = sql`ruleset_id = ${rulesetId} and month = ${lockedCopy(month)}`;
    if (changed.length > 0) {
      await queries.rows(sql`delete from ${table} where ruleset_id = ${rulesetId} and month = ${month}`);
      await queries.rows(sql`update ${table} set month = ${month} where ${copy}`);
    } else await queries.rows(sql`delete from ${table} where ${copy}`);
  }
  if (changed.length > 0) {
    const custom = !changed.every(rule => now.some(other => completes(other, rule)));
    await queries.rows(sql`
      update ruleset_months set custom = ${custom}, kept = true where ruleset_id = ${rulesetId} and month = ${month}`);
    if (custom) await takeOverCompleted(queries, { rulesetId, month }, then, now);
  }
}

async function takeOverCompleted(
  queries: Queries,
  { rulesetId, month }: { rulesetId: string; month: string },
  then: readonly AccountRule[],
  now: readonly AccountRule[],
): Promise<void> {
  for (const earlier of then) {
    const rule = now.find(other => isAlike(other, earlier));
    const added = [...(rule?.shares ?? [])].filter(([rowId, shares]) => {
      const before = earlier.shares.get(rowId) ?? [];
      return !isDeepStrictEqual(shares, before) && includesAll(shares, before);
    });
    const alike = Map.groupBy(added, ([, shares]) => JSON.stringify(shares));
    for (const rows of alike.values()) {
      const ids = rows.map(([rowId]) => rowId);
      await setShares(queries, { rulesetId, month, account: earlier }, ids, rows[0]![1]);
    }
  }
}

/** Whether both divide one account by the same. */
const isAlike = (rule: AccountRule, earlier: AccountRule): boolean =>
  isSame(rule, earlier) && rule.mode === earlier.mode && rule.key === earlier.key;

const includesAll = (shares: readonly Share[] | undefined, earlier: readonly Share[]): boolean =>
  earlier.every(({ unitId, coverage }) => shares?.some(now => now.unitId === unitId && now.coverage >= coverage));

/** Whether all that cost centres bore of an account is still theirs; of what nobody did, more may be given away by now. */
const completes = (rule: AccountRule, earlier: AccountRule): boolean =>
  isAlike(rule, earlier) && [...earlier.shares].every(([rowId, shares]) => includesAll(rule.shares.get(rowId), shares));

async function copyRules(queries: Queries, rulesetId: string, month: string): Promise<void> {
  for (const binding of await listBindings(queries, rulesetId, general)) {
    await copyRule(queries, rulesetId, month, binding);
  }
}

/** Gives the month the general rule of an account, in place of what it may have had. */
async function copyRule(queries: Queries, rulesetId: string, month: string, account: RuledAccount): Promise<void> {
  const of = sql`
    ruleset_id = ${rulesetId} and account_id = ${account.accountId} and access_id = ${account.rbacAccessId}`;
  const source = sql`${of} and month = ${general}`;
  for (const table of [sql`shares`, sql`bound_accounts`]) {
    await queries.rows(sql`delete from ${table} where ${of} and month = ${month}`);
  }
  await queries.rows(sql`
    insert into bound_accounts (ruleset_id, month, account_id, access_id, mode, key)
    select ruleset_id, ${month}, account_id, access_id, mode, key from bound_accounts where ${source}`);
  await queries.rows(sql`
    insert into shares select ruleset_id, ${month}, account_id, access_id, row_id, unit_id, coverage from shares where ${source}`);
}

/** The rule that an edit in a month changes: the month's own if it has one, else the general one. */
export async function editedMonth(
  queries: Queries,
  rulesetId: string,
  month: string,
  account: RuledAccount,
): Promise<string> {
  if (month === general || !(await monthOf(queries, rulesetId, month)).custom) {
    await completeOwnSplits(queries, rulesetId, account);
    return general;
  }
  const own = (await listBindings(queries, rulesetId, month)).find(binding => isSame(binding, account));
  // The account joined after the month was set apart, or was divided by resource then, which no month has of its own.
  if (!own || own.mode === 'resource') await copyRule(queries, rulesetId, month, account);
  return month;
}

/**
 * Gives months with a split of their own the general rule of an account that joined after they were set apart, before that
 * changes: what is given away from now on must not reach them.
 */
async function completeOwnSplits(queries: Queries, rulesetId: string, account: RuledAccount): Promise<void> {
  for (const { month, custom } of await listMonths(queries, rulesetId)) {
    if (!custom) continue;
    const own = await listBindings(queries, rulesetId, month);
    if (!own.some(binding => isSame(binding, account))) await copyRule(queries, rulesetId, month, account);
  }
}

/** Replaces the shares of some rows; no units leave them unallocated. */
export async function setShares(
  queries: Queries,
  { rulesetId, month, account }: { rulesetId: string; month: string; account: RuledAccount },
  rowIds: readonly string[],
  units: readonly Share[],
): Promise<void> {
  const { accountId, rbacAccessId } = account;
  await queries.rows(sql`
    delete from shares where ruleset_id = ${rulesetId} and month = ${month} and account_id = ${accountId}
      and access_id = ${rbacAccessId} and row_id = any(${rowIds})`);
  await queries.rows(sql`
    insert into shares (ruleset_id, month, account_id, access_id, row_id, unit_id, coverage)
    select ${rulesetId}, ${month}, ${accountId}, ${rbacAccessId}, row_id, unit_id, coverage
    from unnest(${rowIds}::text[]) as row_id
    cross join unnest(${units.map(({ unitId }) => unitId)}::text[], ${units.map(({ coverage }) => coverage)}::float8[])
      as unit (unit_id, coverage)`);
}

/** What no longer exists can't be paid for. Locked months keep what they froze. */
export async function forgetUnits(queries: Queries, unitIds: readonly string[]): Promise<void> {
  await queries.rows(sql`delete from shares where unit_id = any(${unitIds})`);
}

export async function forgetRulesets(queries: Queries, rulesetIds: readonly string[]): Promise<void> {
  for (const table of [sql`shares`, sql`bound_accounts`, sql`ruleset_months`, sql`locked_charges`]) {
    await queries.rows(sql`delete from ${table} where ruleset_id = any(${rulesetIds})`);
  }
}

/** Those with whom it was shared keep their rules, which tell whose costs their organisations lack from now on. */
export async function forgetAccount(queries: Queries, accountId: string): Promise<void> {
  for (const table of [sql`shares`, sql`bound_accounts`]) {
    await queries.rows(sql`delete from ${table} where account_id = ${accountId} and access_id = ''`);
  }
}
