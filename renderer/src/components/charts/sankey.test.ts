/*
 * Checks how flows become sankey graphs: `mergeSankeyCharts` sums and folds the links of several
 * charts, `buildAllocationSankey` draws allocated costs, and `sankeyColumns` hands `sankeyFills`
 * the columns to colour by. `drawn` turns links back into names, so that most expectations do not
 * hang on node indexes.
 */
import { expect, test } from 'vitest';
import type { UBillAccount } from '#common/billRecords.ts';
import { buildAllocationSankey } from './buildAllocationSankey.ts';
import { mergeSankeyCharts } from './mergeSankeyCharts.ts';
import { sankeyColumns, sankeyFills, type SankeyGraph } from './sankeyGraph.ts';

/**
 * With `data` empty no node has a label, and the graph shows its id as the name.
 */
const flows = (...links: [string, string, number][]) => ({
  data: [],
  links: links.map(([source, target, value]) => ({ source, target, value })),
});

/** The links by name, as "from>to value". */
const drawn = ({ nodes, links }: SankeyGraph) =>
  links.map(({ source, target, value }) => `${nodes[source]!.name}>${nodes[target]!.name} ${value}`);

test('the flows of several periods add up, and only positive ones are drawn', () => {
  const graph = mergeSankeyCharts([
    { data: [{ name: 'a', label: 'Old' }], links: flows(['a', 'b', 10], ['a', 'c', -4]).links },
    { data: [{ name: 'a', label: 'Shop' }], links: flows(['a', 'b', 5], ['a', 'd', Number.NaN]).links },
  ]);
  // The label of the later period wins, 10 + 5 make 15, and neither -4 nor NaN leaves a link.
  expect(drawn(graph)).toEqual(['Shop>b 15']);
  expect(mergeSankeyCharts([flows(['a', 'b', -1])])).toEqual({ nodes: [], links: [] });
});

// Eight nodes all keep their names, even one of 0.001. Of nine, seven stay while 3 and 2 fold,
// which makes eight again. In the last case a 1 is too slight in a total of 4503 to take the
// seventh place.
test.each([
  { weights: [50, 9, 8, 7, 6, 5, 4, 0.001], names: 8, others: false },
  { weights: [50, 9, 8, 7, 6, 5, 4, 3, 2], names: 7, others: true },
  { weights: [1000, 900, 800, 700, 600, 500, 1, 1, 1], names: 6, others: true },
])('a column of $weights.length nodes shows $names by name', ({ weights, names, others }) => {
  const links = weights.map((weight, index): [string, string, number] => ['account', `service ${index}`, weight]);
  const { nodes } = mergeSankeyCharts([flows(...links)], 'Others');
  expect(nodes.filter(node => node.name.startsWith('service'))).toHaveLength(names);
  expect(nodes.some(node => node.name === 'Others')).toBe(others);
});

// `late` is one step from `a` but two by way of `b`, so it stands beside `c0` to `c7`. Of these
// nine, `c7` with 93 and `late` with 2 fold.
test('a node folds with those of the column that its longest way leads to', () => {
  const small = Array.from({ length: 8 }, (_, index): [string, string, number] => ['b', `c${index}`, 100 - index]);
  const graph = mergeSankeyCharts([flows(['a', 'b', 900], ['a', 'late', 1], ['b', 'late', 1], ...small)], 'Others');
  expect(drawn(graph)).toContain('a>Others 1');
  expect(graph.nodes.filter(node => node.name === 'Others')).toHaveLength(1);
});

test('flows that run in a circle are refused', () => {
  expect(() => mergeSankeyCharts([flows(['a', 'b', 1], ['b', 'c', 1], ['c', 'a', 1])])).toThrow(
    'Invalid Sankey flow: cyclic links',
  );
});

const account = (accountName: string, ...groups: [string, string, number][]) =>
  ({
    accountName,
    accountId: 'id',
    groups: groups.map(([key, unitName, total]) => ({
      groupKey: { key, desc: '' },
      unitName,
      payment: { curr: { total } },
    })),
  }) as unknown as UBillAccount;

test('an allocation flows from account to group to cost centre, equal names apart', () => {
  // The group Web and the unit Web stay two nodes, and 60 + 1 meet in the link between them. The
  // flow of 0.005 is left out, and an account without a name shows its id.
  const graph = buildAllocationSankey(
    [account('Shop', ['Web', 'Web', 60], ['', '', 39], ['tiny', 'Web', 0.005]), account('', ['Web', 'Web', 1])],
    'Others',
    'All units',
  );
  expect(graph.nodes.map(node => node.name)).toEqual(['Shop', 'Web', 'Web', '—', 'All units', 'id']);
  expect(drawn(graph)).toEqual(['Shop>Web 60', 'Web>Web 61', 'Shop>— 39', '—>All units 39', 'id>Web 1']);
});

test('from the thirteenth account on, even a large one stands under others', () => {
  // The two that fold have 88 and 87, hardly less than the rest: here the count decides, not the
  // share.
  const accounts = Array.from({ length: 14 }, (_, index) => account(`Account ${index}`, ['Web', 'Unit', 100 - index]));
  const names = buildAllocationSankey(accounts, 'Others', 'All').nodes.map(node => node.name);
  expect(names).toContain('Account 11');
  expect(names).not.toContain('Account 12');
  expect(names.filter(name => name === 'Others')).toHaveLength(1);
});

test('nodes are coloured by their rank in the column, and what flows no further stands in the last one or in its own', () => {
  // The link out of `large` comes before the one into it, so `end` first lands in column 1 and
  // needs a second round to reach 2.
  const graph: SankeyGraph = {
    nodes: ['Total', 'small', 'Others', 'large', 'end'].map(name => ({ name })),
    links: [
      { source: 3, target: 4, value: 9 },
      { source: 0, target: 1, value: 2 },
      { source: 0, target: 2, value: 20 },
      { source: 0, target: 3, value: 9 },
    ],
  };
  const columns = sankeyColumns(graph);
  expect(columns).toEqual([0, 2, 2, 1, 2]);
  expect(sankeyColumns(graph, 'left')).toEqual([0, 1, 1, 1, 2]);
  // Column 2 holds `end` with 9, `small` with 2 and `Others`, which counts as 0 despite its 20 and
  // so takes the last colour.
  const fills = sankeyFills(graph, columns, 'Others', ['blue', 'green', 'red']);
  expect(fills).toEqual(['blue', 'green', 'red', 'blue', 'blue']);
});
