import { EPSILON } from '#common/money.ts';

export interface TreemapItem {
  name: string;
  value: number;
  /** The amount of the period before; absent when there is nothing to compare with. */
  prev?: number | undefined;
}

/** Groups and their items come largest first. */
export interface TreemapGroup {
  name: string;
  total: number;
  /** Provider type, for the logo. */
  type?: string | undefined;
  prev?: number | undefined;
  items: readonly TreemapItem[];
}

export interface TreemapLeaf {
  name: string;
  size: number;
  prev: number | undefined;
  [key: string]: unknown;
}

export interface TreemapBranch {
  name: string;
  type: string | undefined;
  prev: number | undefined;
  children: TreemapLeaf[];
  [key: string]: unknown;
}

/** As many groups as a treemap or a pie has room for. */
export const MAX_GROUPS = 12;
const MIN_ITEM_SHARE = 0.02;

/** Tells equal names apart without showing; the charting library finds its nodes by their names. */
const INVISIBLE = '\u200B';

/** A node's name as it was given. */
export const visibleName = (name: string) => name.replaceAll(INVISIBLE, '');

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

/** What the treemap draws: surplus groups and small items are folded, and only positive amounts take up room. */
export function treemapTree(groups: readonly TreemapGroup[], othersLabel: string): TreemapBranch[] {
  const leastItem = MIN_ITEM_SHARE * sum(groups.map(group => group.total));
  let names = 0;
  const unique = (name: string) => name + INVISIBLE.repeat(++names);

  return foldGroups(groups, othersLabel)
    .map(({ name, type, prev, items }) => ({
      name: unique(name),
      type,
      prev,
      children: foldItems(items, leastItem, othersLabel)
        .filter(item => item.value > 0)
        .map((item): TreemapLeaf => ({ name: unique(item.name), size: item.value, prev: item.prev })),
    }))
    .filter(group => group.children.length > 0);
}

/** As many groups as there is room for; the last one stands for all that are left. */
export function foldGroups(groups: readonly TreemapGroup[], othersLabel: string): readonly TreemapGroup[] {
  if (groups.length <= MAX_GROUPS) return groups;
  const total = sum(groups.slice(MAX_GROUPS - 1).map(group => group.total));
  return [
    ...groups.slice(0, MAX_GROUPS - 1),
    { name: othersLabel, total, items: [{ name: othersLabel, value: total }] },
  ];
}

function foldItems(items: readonly TreemapItem[], least: number, othersLabel: string): TreemapItem[] {
  const kept = items.filter(item => item.value >= least);
  const small = items.filter(item => item.value < least);
  const value = sum(small.map(item => item.value));
  if (value <= EPSILON) return kept;
  const previous = small.map(item => item.prev).filter(prev => typeof prev === 'number');
  return [...kept, { name: othersLabel, value, prev: previous.length ? sum(previous) : undefined }];
}
