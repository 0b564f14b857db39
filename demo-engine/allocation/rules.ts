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

export type RulesetMonth = { month: string; custom: boolean; locked: boolean };

export function listMonths(queries: Queries, rulesetId: string): Promise<RulesetMonth[]> {
  return queries.rows(sql`
    select month, custom, locked from ruleset_months where ruleset_id = ${rulesetId} and (custom or locked) order by month`);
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

async function monthRules(queries: Queries, rulesetId: string, month: string): Promise<AccountRule[]> {
  const [bindings, shares] = await Promise.all([
    listBindings(queries, rulesetId, month),
    queries.rows<RuledAccount & Share & { rowId: string }>(sql`
      select account_id as "accountId", access_id as "rbacAccessId", row_id as "rowId", unit_id as "unitId", coverage
      from shares where ruleset_id = ${rulesetId} and month = ${month} order by row_id, coverage desc, unit_id`),
  ]);
  const byAccount = Map.groupBy(shares, accountKey);
  return bindings.map(binding => {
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
    await queries.rows(sql`select 1 from records where kind = 'ruleset' and id = ${rulesetId} for update`);
    return work(queries);
  });
}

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

export async function bindAccount(queries: Queries, rulesetId: string, account: RuledAccount): Promise<void> {
  await queries.rows(sql`
    insert into bound_accounts (ruleset_id, month, account_id, access_id, mode, key)
    values (${rulesetId}, ${general}, ${account.accountId}, ${account.rbacAccessId}, 'dim', '') on conflict do nothing`);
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
  if (!known?.kept) {
    for (const binding of await listBindings(queries, rulesetId, general)) {
      await copyRule(queries, rulesetId, month, binding);
    }
  }
  await queries.rows(sql`
    insert into ruleset_months (ruleset_id, month, custom, kept) values (${rulesetId}, ${month}, true, true)
    on conflict (ruleset_id, month) do update set custom = true, kept = true`);
}

export async function putAway(queries: Queries, rulesetId: string, month: string): Promise<void> {
  await queries.rows(sql`
    update ruleset_months set custom = false where ruleset_id = ${rulesetId} and month = ${month}`);
}

async function copyRule(queries: Queries, rulesetId: string, month: string, account: RuledAccount): Promise<void> {
  const source = sql`
    ruleset_id = ${rulesetId} and month = ${general} and account_id = ${account.accountId} and access_id = ${account.rbacAccessId}`;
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
  if (month === general || !(await monthOf(queries, rulesetId, month)).custom) return general;
  const own = await listBindings(queries, rulesetId, month);
  // The account joined after the month was set apart.
  if (!own.some(binding => isSame(binding, account))) await copyRule(queries, rulesetId, month, account);
  return month;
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

export async function forgetAccount(queries: Queries, accountId: string): Promise<void> {
  for (const table of [sql`shares`, sql`bound_accounts`]) {
    await queries.rows(sql`delete from ${table} where account_id = ${accountId}`);
  }
}
