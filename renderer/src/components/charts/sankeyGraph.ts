/** What a sankey chart draws. A node's place in the list is its index. */
export interface SankeyGraph {
  nodes: { name: string }[];
  links: { source: number; target: number; value: number }[];
}

/** Where a node stands that nothing flows on from: in the last column, or right behind what flows into it. */
export type SankeyAlign = 'justify' | 'left';

/** The column of each node: behind all that flow into it. */
export function sankeyColumns({ nodes, links }: SankeyGraph, align: SankeyAlign = 'justify'): number[] {
  const columns = nodes.map(() => 0);
  // The links may come in any order: a round for each column sets them right.
  for (let round = 0, moved = true; moved && round < nodes.length; round++) {
    moved = false;
    for (const { source, target } of links) {
      if (columns[target]! > columns[source]!) continue;
      columns[target] = columns[source]! + 1;
      moved = true;
    }
  }
  if (align === 'left') return columns;
  const last = Math.max(0, ...columns);
  const passed = new Set(links.map(({ source }) => source));
  return columns.map((column, node) => (passed.has(node) ? column : last));
}

/** Each node's colour, by its size among those of its column; what was folded comes last. */
export function sankeyFills(
  { nodes, links }: SankeyGraph,
  columns: readonly number[],
  othersLabel: string,
  colors: readonly string[],
): string[] {
  const into = columns.map(() => 0);
  const out = columns.map(() => 0);
  for (const { source, target, value } of links) {
    out[source]! += value;
    into[target]! += value;
  }
  const sizes = columns.map((column, node) => ({
    node,
    column,
    size: nodes[node]!.name === othersLabel ? 0 : Math.max(into[node]!, out[node]!),
  }));
  const fills = columns.map(() => '');
  for (const column of Map.groupBy(sizes, each => each.column).values()) {
    column.sort((one, other) => other.size - one.size);
    for (const [rank, { node }] of column.entries()) fills[node] = colors[rank % colors.length]!;
  }
  return fills;
}

/** Collects the nodes and links of a graph: both are numbered as they come, links between the same two nodes add up. */
export class SankeyGraphBuilder {
  private readonly nodes = new Map<string, { index: number; name: string }>();
  private readonly links = new Map<string, SankeyGraph['links'][number]>();

  node(id: string, name: string): number {
    const known = this.nodes.get(id);
    if (known) return known.index;
    const index = this.nodes.size;
    this.nodes.set(id, { index, name });
    return index;
  }

  link(source: number, target: number, value: number): void {
    const key = `${source} ${target}`;
    const known = this.links.get(key);
    if (known) known.value += value;
    else this.links.set(key, { source, target, value });
  }

  build(): SankeyGraph {
    return { nodes: [...this.nodes.values()].map(({ name }) => ({ name })), links: [...this.links.values()] };
  }
}
