/*
 * Turns the groups of all accounts into a graph of three stages: account, group, cost centre.
 * Small keys of each stage are first merged into an "others" node, then each row adds its amount
 * to two links.
 */
import type { UBillAccount } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { EPSILON } from '#common/money.ts';
import { type SankeyGraph, SankeyGraphBuilder } from './sankeyGraph.ts';

/** The least share of the grand total with which a key keeps a node of its own. */
const MIN_SHARE = 0.01;
const MAX_STAGE_KEYS = 12;

/** How costs flow from accounts through groups to cost centres. */
export function buildAllocationSankey(
  accounts: readonly UBillAccount[],
  othersLabel: string,
  allUnitsLabel: string,
): SankeyGraph {
  // Refunds and amounts near zero are left out here, so they don't lower the total either.
  const rows = accounts
    .flatMap(account =>
      (account.groups ?? []).map(group => ({
        keys: [
          account.accountName || account.accountId,
          groupKeyLabel(group.groupKey),
          group.unitName || group.unitId || allUnitsLabel,
        ],
        amount: group.payment?.curr?.total ?? 0,
      })),
    )
    .filter(({ amount }) => amount > EPSILON);

  // With 5000 in all, a key needs 50.
  const least = MIN_SHARE * rows.reduce((sum, { amount }) => sum + amount, 0);
  const kept = [0, 1, 2].map(stage => {
    const sums = new Map<string, number>();
    for (const { keys, amount } of rows) sums.set(keys[stage]!, (sums.get(keys[stage]!) ?? 0) + amount);
    // Both limits apply: a thirteenth key is merged however large it is.
    const large = [...sums].filter(([, sum]) => sum >= least).toSorted(([, one], [, other]) => other - one);
    return new Set(large.slice(0, MAX_STAGE_KEYS).map(([key]) => key));
  });

  const graph = new SankeyGraphBuilder();
  for (const { keys, amount } of rows) {
    const [account, group, unit] = keys.map((key, stage) => {
      const name = kept[stage]!.has(key) ? key : othersLabel;
      // The stage in the id keeps an account and a cost centre of the same name apart.
      return graph.node(`${stage} ${name}`, name);
    }) as [number, number, number];
    graph.link(account, group, amount);
    graph.link(group, unit, amount);
  }
  return graph.build();
}
