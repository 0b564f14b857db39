import type { BillIncludes, Granularity, Metric, TimePeriod } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import type { Stored } from '../records.ts';
import { readBreakdown } from './breakdown.ts';
import { dimensionOf, type Item } from './items.ts';
import { units } from './money.ts';

export type SankeyQuery = {
  granularity: Granularity;
  timePeriod: TimePeriod;
  billType: Metric;
  groupBy: string;
  includes: Partial<BillIncludes>;
  narrowing: Partial<BillIncludes>;
  toCurrency: string;
};

type Sankey = { data: { name: string; label: string }[]; links: { source: string; target: string; value: number }[] };

/**
 * How an account's costs flow: from the account to the groups of the view, and on to what they consist of. A node's name
 * holds its stage, so that no flow ever comes back.
 */
export async function sankeyOf(
  queries: Queries,
  account: Stored<'account'>,
  today: string,
  query: SankeyQuery,
): Promise<Sankey> {
  const dimension = calledAs(query.groupBy);
  const last = calledAs(query.groupBy === 'service' ? 'region' : 'service');
  let items: readonly Item[] = [];
  const breakdown = await readBreakdown(queries, account, today, query, chosen => {
    items = chosen;
    return chosen.map((_item, index) => index);
  });
  const nodes = new Map<string, string>();
  const links = new Map<string, { source: string; target: string; value: number }>();
  const node = (stage: string, { key, desc }: { key: string; desc: string }) => {
    nodes.set(`${stage}:${key}`, desc || key);
    return `${stage}:${key}`;
  };
  const flow = (source: string, target: string, value: number) => {
    const known = links.get(`${source} ${target}`);
    if (known) known.value += value;
    else links.set(`${source} ${target}`, { source, target, value });
  };
  for (const bucket of breakdown?.buckets.list ?? []) {
    const factor = breakdown!.factors(bucket).curr;
    for (const [slot, sums] of breakdown!.slices(bucket).curr) {
      const item = items[slot]!;
      const { onDemand, subscription } = sums[query.billType];
      const value = units(onDemand + subscription, factor);
      const group = node('group', dimension(item));
      flow(node('account', { key: account.id, desc: account.data.name }), group, value);
      flow(group, node('part', last(item)), value);
    }
  }
  // A diagram can't draw what flows backwards.
  const drawn = [...links.values()]
    .map(link => ({ ...link, value: Math.round(link.value * 1e6) / 1e6 }))
    .filter(({ value }) => value > 0);
  const used = new Set(drawn.flatMap(({ source, target }) => [source, target]));
  return { data: [...nodes].flatMap(([name, label]) => (used.has(name) ? [{ name, label }] : [])), links: drawn };
}

/** A dimension whose description is what people call it; that of a service is its provider's code. */
function calledAs(name: string): ReturnType<typeof dimensionOf> {
  const dimension = dimensionOf(name);
  return name === 'service' ? item => ({ ...dimension(item), desc: '' }) : dimension;
}
