/** What a sankey chart draws. A node's place in the list is its index. */
export interface SankeyGraph {
  nodes: { name: string }[];
  links: { source: number; target: number; value: number }[];
}

/** How many links the longest flow passes: one less than the chart has columns. */
export function longestFlow({ nodes, links }: SankeyGraph): number {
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
  return Math.max(0, ...columns);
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
