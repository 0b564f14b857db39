import { latestGrant } from '../access.ts';
import type { Database } from '../database.ts';
import { sql } from '../sql.ts';
import { changeRules, general, rebindAccount, type RuledAccount } from './rules.ts';

/**
 * Organisations go on dividing what a colleague shares where the share has ended and another one covers the account: it may
 * come through a team by now, or have been given anew.
 */
export async function followShares(database: Database): Promise<void> {
  const lent = await database.rows<RuledAccount & { rulesetId: string; owner: string }>(sql`
    select ruleset_id as "rulesetId", account_id as "accountId", access_id as "rbacAccessId", domains.owner
    from bound_accounts
      join records rulesets on rulesets.kind = 'ruleset' and rulesets.id = ruleset_id
      join records domains on domains.kind = 'domain' and domains.id = rulesets.data ->> 'domainId'
    where month = ${general} and access_id <> ''`);
  for (const { rulesetId, owner, ...account } of lent) {
    const next = await latestGrant(database, { id: owner }, account.rbacAccessId, account.accountId);
    if (next === account.rbacAccessId) continue;
    await changeRules(database, rulesetId, queries => rebindAccount(queries, rulesetId, account, next));
  }
}
