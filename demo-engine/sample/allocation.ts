// How the sample company divides its costs: by what the teams that own them cost, rounded as a person would.
import { readEntry, type Source } from '../allocation/book.ts';
import { rowsOf } from '../allocation/editedRows.ts';
import { lockMonth } from '../allocation/lockedMonths.ts';
import { layoutOf } from '../allocation/rows.ts';
import { bindAccount, changeBasis, changeRules, general, setApart, setShares } from '../allocation/rules.ts';
import type { Basis, Share } from '../allocation/rules.ts';
import type { Database } from '../database.ts';
import { addMonths } from '../days.ts';
import { findRecord } from '../records.ts';
import { sql } from '../sql.ts';

export type DividedAccount = {
  accountId: string;
  rbacAccessId?: string;
  mode: Basis;
  key?: string;
  /** Who bears subscriptions that no team owns. */
  subscriptions?: Share[];
};

type Division = { rulesetId: string; units: ReadonlyMap<string, string>; accounts: readonly DividedAccount[] };

/** Binds the accounts and gives each row to the cost centres of its teams. What no team owns stays unallocated. */
export async function divideCosts(source: Source, { rulesetId, units, accounts }: Division): Promise<void> {
  const { database } = source;
  for (const { accountId, rbacAccessId = '', mode, key = '', subscriptions = [] } of accounts) {
    const account = { accountId, rbacAccessId };
    await bindAccount(database, rulesetId, account);
    await changeBasis(database, rulesetId, { ...account, mode, key });
    const entry = await readEntry(source, { rulesetId, month: general, account });
    const { rowOf } = layoutOf(entry.account, entry);
    const weights = await weightsOf(source, entry.account.number);
    const byRow = Map.groupBy(entry.items, rowOf);
    const alike = Map.groupBy(rowsOf(entry), ({ id }) => {
      const items = byRow.get(id)!;
      const teams = new Map<string, number>();
      for (const item of items) {
        const team = item.tags['team'] ?? '';
        teams.set(team, (teams.get(team) ?? 0) + (weights.get(item.id) ?? 0));
      }
      // As text, so that rows with the same shares come together.
      const shares = sharesOf(teams, units);
      return JSON.stringify(shares.length === 0 && items.every(item => item.subscription) ? subscriptions : shares);
    });
    for (const [shares, rows] of alike) {
      const ids = rows.map(({ id }) => id);
      await setShares(database, { rulesetId, month: general, account }, ids, JSON.parse(shares) as Share[]);
    }
  }
}

async function weightsOf({ database }: Source, account: number): Promise<Map<number, number>> {
  const items = await database.rows<{ id: number; weight: number }>(sql`
    select id, abs(cents) * case cadence when 'day' then 30 else 1 end as weight from items where account = ${account}`);
  return new Map(items.map(({ id, weight }) => [id, weight]));
}

const step = 0.05;

/** In steps of a twentieth. Rows that mostly belong to nobody are left for later. */
function sharesOf(teams: ReadonlyMap<string, number>, units: ReadonlyMap<string, string>): Share[] {
  const owned = [...teams].filter(([team]) => team !== '');
  const total = owned.reduce((sum, [, weight]) => sum + weight, 0);
  if (total === 0 || total < (teams.get('') ?? 0)) return [];
  const byUnit = new Map<string, number>();
  for (const [team, weight] of owned) {
    const unitId = units.get(team);
    if (unitId) byUnit.set(unitId, (byUnit.get(unitId) ?? 0) + weight / total);
  }
  const rounded = [...byUnit].map(([unitId, share]) => ({ unitId, steps: Math.round(share / step) }));
  const largest = rounded.toSorted((one, other) => other.steps - one.steps)[0];
  // Rounding must neither leave something over nor give away more than there is.
  const wanted = Math.round([...byUnit.values()].reduce((sum, share) => sum + share, 0) / step);
  if (largest) largest.steps += wanted - rounded.reduce((sum, { steps }) => sum + steps, 0);
  return rounded.filter(({ steps }) => steps > 0).map(({ unitId, steps }) => ({ unitId, coverage: steps / 20 }));
}

/** One recent month keeps a split of its own, and the books of the one before are closed as soon as there are charges. */
export async function addSpecialMonths({ database, today }: Source, rulesetId: string): Promise<void> {
  const month = addMonths(today.slice(0, 7), -2);
  await setApart(database, rulesetId, month);
  // In that month the campaign paid for the delivery of images.
  await database.rows(sql`
    update shares set unit_id = 'unit-content' where ruleset_id = ${rulesetId} and month = ${month} and coverage = 1
      and account_id = 'acc-aws-shop' and unit_id = 'unit-web'`);
  await database.rows(sql`
    insert into demo_engine (name, value) values ('month to lock', ${addMonths(month, -1)})
    on conflict (name) do update set value = excluded.value`);
}

/** Closes the sample month; only the first engine that has its charges finds something to do. */
export async function lockSampleMonth(database: Database, today: string): Promise<void> {
  const due = await database.row<{ month: string }>(sql`
    delete from demo_engine where name = 'month to lock' returning value as month`);
  const domain = due && (await findRecord(database, 'domain', 'org-larkfield'));
  if (!domain) return;
  const rulesetId = 'rules-org-larkfield';
  await changeRules(database, rulesetId, queries =>
    lockMonth({ database: queries, today }, domain, rulesetId, due.month),
  );
}
