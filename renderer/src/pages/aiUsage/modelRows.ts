import { addUnits } from '#common/aggregateUsage.ts';
import type { UnitValue, UsageBucket, UsageByAccount } from '#common/billRecords.ts';
import { accountNames } from '#common/distinctNames.ts';
import { sumBillAmounts } from '#common/mergeBills.ts';
import { groupCost, groupTokens } from './aiTokens.ts';
import { groupNameOf } from './usageRows.ts';

/** One model over all accounts. */
export interface ModelRow {
  model: string;
  usageByUnit: UnitValue[];
  cost: number;
  byAccount: Map<string, UsageByAccount & { usageByUnit: UnitValue[] }>;
}

const NOTHING = 0.000001;
/** An account that cost less than half a cent and used no tokens has no AI usage worth counting. */
const HALF_A_CENT = 0.005;

export function modelRows(buckets: readonly UsageBucket[]): ModelRow[] {
  const rows = new Map<string, ModelRow>();
  for (const group of buckets.flatMap(({ byGroup }) => byGroup ?? [])) {
    const model = groupNameOf(group);
    let row = rows.get(model);
    if (!row) rows.set(model, (row = { model, usageByUnit: [], cost: 0, byAccount: new Map() }));
    addUnits(row.usageByUnit, group.usageByUnit ?? []);
    row.cost += groupCost(group);
    for (const entry of group.byAccount ?? []) {
      const known = row.byAccount.get(entry.accountId);
      if (known) {
        addUnits(known.usageByUnit, entry.usageByUnit ?? []);
        known.bill = { ...known.bill, ...sumBillAmounts(known.bill, entry.bill) };
      } else {
        const usageByUnit = (entry.usageByUnit ?? []).map(value => ({ ...value }));
        row.byAccount.set(entry.accountId, { ...entry, usageByUnit, bill: sumBillAmounts(entry.bill) });
      }
    }
  }
  const isUsed = (cost: number, of: Pick<ModelRow, 'usageByUnit'>) => Math.abs(cost) > NOTHING || groupTokens(of) > 0;
  return [...rows.values()].filter(
    row => isUsed(row.cost, row) || [...row.byAccount.values()].some(entry => isUsed(groupCost(entry), entry)),
  );
}

export interface AccountCost {
  id: string;
  name: string;
  type: string;
  cost: number;
  tokens: number;
}

/** The accounts behind the models, in the order in which they first appear. */
export function accountCosts(rows: readonly ModelRow[]): AccountCost[] {
  const accounts = new Map<string, AccountCost>();
  const entries = rows.flatMap(({ byAccount }) => [...byAccount.values()]);
  const names = accountNames(entries);
  for (const entry of entries) {
    const { accountId: id, accountType: type } = entry;
    let account = accounts.get(id);
    if (!account) accounts.set(id, (account = { id, name: names.get(id)!, type, cost: 0, tokens: 0 }));
    account.cost += groupCost(entry);
    account.tokens += groupTokens(entry);
  }
  return [...accounts.values()];
}

export const isCounted = ({ cost, tokens }: AccountCost) => cost > HALF_A_CENT || tokens > 0;
