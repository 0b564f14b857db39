import { EPSILON } from '#common/money.ts';
import type { TreemapGroup, TreemapItem } from './treemapTree.ts';

/** An amount of a bill, with the group and the item that it is drawn in. */
export interface ChartRow {
  group: string;
  item: string;
  value: number;
  /** The amount of the period before. */
  prev?: number | undefined;
  /** Provider type of the group, for the logo. */
  type?: string | undefined;
}

const plus = (sum: number | undefined, more: number | undefined) => (more === undefined ? sum : (sum ?? 0) + more);

const byValue = (one: TreemapItem, other: TreemapItem) => other.value - one.value;

/**
 * What charts of shares are drawn from: groups and their items, largest first. Refunds are added up like costs, before
 * anything is left out, so that a chart's total is its bill's.
 */
export function addUp(rows: Iterable<ChartRow>): TreemapGroup[] {
  const groups = new Map<string, Omit<TreemapGroup, 'items'> & { items: Map<string, TreemapItem> }>();
  for (const { group: name, item: part, value, prev, type } of rows) {
    let group = groups.get(name);
    if (!group) groups.set(name, (group = { name, total: 0, ...(type && { type }), items: new Map() }));
    let item = group.items.get(part);
    if (!item) group.items.set(part, (item = { name: part, value: 0 }));
    group.total += value;
    item.value += value;
    if (prev === undefined) continue;
    group.prev = plus(group.prev, prev);
    item.prev = plus(item.prev, prev);
  }
  return Array.from(groups.values(), ({ items, ...group }): TreemapGroup => {
    const shown = [...items.values()].filter(({ value }) => Math.abs(value) > EPSILON);
    return { ...group, items: shown.toSorted(byValue) };
  })
    .filter(({ items }) => items.length > 0)
    .toSorted((one, other) => other.total - one.total);
}

/**
 * The items of a group that have room in a chart, with their `size` there: refunds can't be drawn, but make the room of
 * their group smaller.
 */
export function drawnItems<Item extends { value: number }>(total: number, items: readonly Item[]) {
  const costs = total > EPSILON ? items.filter(({ value }) => value > 0) : [];
  const scale = total / costs.reduce((sum, { value }) => sum + value, 0);
  return costs.map(item => ({ ...item, size: item.value * scale }));
}
