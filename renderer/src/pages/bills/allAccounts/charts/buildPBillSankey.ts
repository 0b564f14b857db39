import type { ABill, Metric } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { EPSILON } from '#common/money.ts';
import { type SankeyGraph, SankeyGraphBuilder } from '#page/components/charts/sankeyGraph.ts';
import { providerName } from '#page/config/providers.ts';

/** Services with a node of their own. */
const TOP_SERVICES = 12;

/** How costs flow from the total through providers and accounts to services. */
export function buildPBillSankey(
  accounts: readonly ABill[],
  metric: Metric,
  labels: { total: string; others: string },
): SankeyGraph {
  const flows = accounts.flatMap(bill =>
    (bill.groups ?? [])
      .map(group => ({ bill, service: groupKeyLabel(group.groupKey), value: group[metric].curr.total }))
      .filter(({ value }) => value > EPSILON),
  );
  const sums = new Map<string, number>();
  for (const { service, value } of flows) sums.set(service, (sums.get(service) ?? 0) + value);
  const ranked = [...sums].toSorted(([, one], [, other]) => other - one);
  const top = new Set(ranked.slice(0, TOP_SERVICES).map(([service]) => service));

  const names = distinctNames(accounts);
  const graph = new SankeyGraphBuilder();
  const total = graph.node('total', labels.total);
  for (const { bill, service, value } of flows) {
    const provider = graph.node(`provider ${bill.type}`, providerName(bill.type) || '—');
    const account = graph.node(`account ${bill.id}`, names.get(bill.id)!);
    const end = top.has(service) ? graph.node(`service ${service}`, service) : graph.node('others', labels.others);
    graph.link(total, provider, value);
    graph.link(provider, account, value);
    graph.link(account, end, value);
  }
  return graph.build();
}
