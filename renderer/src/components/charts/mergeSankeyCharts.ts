import { readNumber } from '#common/readNumber.ts';
import type { SankeyGraph as BillSankey } from '../../api/accountBillCalls.ts';
import { type SankeyGraph, SankeyGraphBuilder } from './sankeyGraph.ts';

/** A column of so many nodes stays whole; a larger one keeps one less and folds the others into one node. */
const MAX_COLUMN_NODES = 8;
const MIN_SHARE = 0.01;

interface Edge {
  source: FlowNode;
  target: FlowNode;
  value: number;
}

interface FlowNode {
  id: string;
  outgoing: Edge[];
  incoming: number;
  /** What flows in, or out of a node where flows begin. */
  weight: number;
  /** The length of the longest way from where flows begin: the node's column. */
  depth: number;
}

/** Joins the engine's flows of several periods into one graph. */
export function mergeSankeyCharts(charts: readonly BillSankey[], othersLabel = 'Other'): SankeyGraph {
  const labels = new Map<string, string>();
  for (const { data } of charts) for (const { name, label } of data ?? []) labels.set(name, label || name);

  const edges = joinEdges(charts);
  const nodes = intoColumns(edges);
  const folded = smallNodes(nodes);
  const graph = new SankeyGraphBuilder();
  const place = (node: FlowNode) =>
    folded.has(node)
      ? graph.node(`column ${node.depth}`, othersLabel)
      : graph.node(`node ${node.id}`, labels.get(node.id) ?? node.id);
  nodes.forEach(place);
  for (const { source, target, value } of edges) graph.link(place(source), place(target), value);
  return graph.build();
}

/** Edges between the same two nodes add up. Only what flows forward can be drawn. */
function joinEdges(charts: readonly BillSankey[]): Edge[] {
  const nodes = new Map<string, FlowNode>();
  const nodeOf = (id: string) => {
    const known = nodes.get(id);
    if (known) return known;
    const node: FlowNode = { id, outgoing: [], incoming: 0, weight: 0, depth: 0 };
    nodes.set(id, node);
    return node;
  };
  const edges = new Map<string, Edge>();
  for (const { source, target, value: given } of charts.flatMap(chart => chart.links ?? [])) {
    const value = readNumber(given) ?? 0;
    if (value <= 0) continue;
    const key = JSON.stringify([source, target]);
    const known = edges.get(key);
    if (known) known.value += value;
    else edges.set(key, { source: nodeOf(source), target: nodeOf(target), value });
  }
  return [...edges.values()];
}

/** Weighs the nodes and walks along the flows, so that each node comes after all that flow into it. */
function intoColumns(edges: readonly Edge[]): FlowNode[] {
  const nodes = new Set<FlowNode>();
  for (const edge of edges) {
    nodes.add(edge.source).add(edge.target);
    edge.source.outgoing.push(edge);
    edge.target.incoming += 1;
    edge.target.weight += edge.value;
  }
  const walk = [...nodes].filter(node => node.incoming === 0);
  for (const root of walk) root.weight = root.outgoing.reduce((sum, edge) => sum + edge.value, 0);
  for (const node of walk) {
    for (const { target } of node.outgoing) {
      target.depth = Math.max(target.depth, node.depth + 1);
      target.incoming -= 1;
      if (target.incoming === 0) walk.push(target);
    }
  }
  if (walk.length < nodes.size) throw new Error('Invalid Sankey flow: cyclic links');
  return walk;
}

function smallNodes(nodes: readonly FlowNode[]): Set<FlowNode> {
  const folded = new Set<FlowNode>();
  for (const column of Map.groupBy(nodes, node => node.depth).values()) {
    if (column.length <= MAX_COLUMN_NODES) continue;
    const least = MIN_SHARE * column.reduce((sum, node) => sum + node.weight, 0);
    const ranking = column.toSorted((one, other) => other.weight - one.weight || one.id.localeCompare(other.id));
    for (const [rank, node] of ranking.entries()) {
      if (rank >= MAX_COLUMN_NODES - 1 || node.weight < least) folded.add(node);
    }
  }
  return folded;
}
