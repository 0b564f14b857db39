import type { Metric, PBillVTagGroup } from '#common/billRecords.ts';
import { accountNames } from '#common/distinctNames.ts';
import { EPSILON } from '#common/money.ts';
import { type SankeyGraph, SankeyGraphBuilder } from '#page/components/charts/sankeyGraph.ts';

/** Accounts with a node of their own. */
const TOP_ACCOUNTS = 12;

/** How costs flow from the total through the values of a virtual tag to the accounts. */
export function buildVTagSankey(
  values: readonly PBillVTagGroup[],
  metric: Metric,
  labelOf: (value: string) => string,
  labels: { total: string; others: string },
): SankeyGraph {
  const sums = new Map<string, number>();
  for (const { byAccount } of values) {
    for (const account of byAccount ?? []) {
      sums.set(account.accountId, (sums.get(account.accountId) ?? 0) + account[metric].curr.total);
    }
  }
  const named = new Set(
    [...sums]
      .filter(([, sum]) => sum > EPSILON)
      .toSorted(([, one], [, other]) => other - one)
      .slice(0, TOP_ACCOUNTS)
      .map(([id]) => id),
  );
  const names = accountNames(values.flatMap(({ byAccount }) => byAccount ?? []));
  const graph = new SankeyGraphBuilder();
  const total = graph.node('total', labels.total);
  for (const group of values) {
    const amount = group[metric].curr.total;
    if (amount <= EPSILON) continue;
    const value = graph.node(`value ${group.value}`, labelOf(group.value));
    graph.link(total, value, amount);
    for (const account of group.byAccount ?? []) {
      const part = account[metric].curr.total;
      if (part <= EPSILON) continue;
      const end = named.has(account.accountId)
        ? graph.node(`account ${account.accountId}`, names.get(account.accountId)!)
        : graph.node('others', labels.others);
      graph.link(value, end, part);
    }
  }
  return graph.build();
}
