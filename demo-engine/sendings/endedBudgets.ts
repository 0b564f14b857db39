import { general, isSame, monthRules, type RuledAccount, type Share } from '../allocation/rules.ts';
import { everyNode, nodeIn, treeOf } from '../allocation/tree.ts';
import type { Queries } from '../database.ts';
import { changeRecord, listRecords, type Stored } from '../records.ts';

type Given = {
  rulesetId: string;
  month: string;
  account: RuledAccount;
  rowIds: readonly string[];
  units: readonly Share[];
};

/**
 * Before a cost centre is given by the general rule what others have borne: it gets that of months that are over, too, which
 * nobody had planned. The alerts of its budgets begin anew with today's month.
 */
export async function passOverEndedMonths(
  queries: Queries,
  { domain, today }: { domain: Stored<'domain'>; today: string },
  { rulesetId, month, account, rowIds, units }: Given,
): Promise<void> {
  if (month !== general) return;
  const rule = (await monthRules(queries, rulesetId, general, account.accountId)).find(each => isSame(each, account));
  const borne = rowIds.flatMap(id => (rule?.shares.has(id) ? [rule.shares.get(id)!] : []));
  if (borne.length === 0) return;
  const tree = await treeOf(queries, domain);
  for (const { id: budgetId, data } of await listRecords(queries, 'budget', { having: { targetType: 'unit' } })) {
    const { domainId, rulesetId: of } = data.attributes;
    const target = domainId === domain.id && of === rulesetId ? nodeIn(tree, data.targetId || domain.id) : undefined;
    const own = new Set(target && everyNode(target).map(({ id }) => id));
    const bears = (shares: readonly Share[]) => shares.some(({ unitId }) => own.has(unitId));
    if (!bears(units) || borne.every(bears)) continue;
    for (const { id } of await listRecords(queries, 'budgetRule', { having: { budgetId } })) {
      await changeRecord(queries, 'budgetRule', id, { since: today });
    }
  }
}
