import type { ABill, Metric, TimePeriod } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { EPSILON } from '#common/money.ts';
import { type ChartGroup } from './chartGroups.ts';
import type { TreemapPick } from './TreemapPick.ts';

export interface TreemapLeaves {
  /** One for each account. */
  groups: ChartGroup[];
  /** What each leaf opens, by `leafId`. */
  picks: Map<string, TreemapPick>;
}

/** A leaf by the names that the treemap reports. */
export const leafId = (accountLabel: string, itemLabel: string) => `${accountLabel}::${itemLabel}`;

/** The treemap of several accounts: each divided into the groups of its bill. */
export function buildTreemapLeaves(
  abills: readonly ABill[],
  metric: Metric,
  range?: TimePeriod,
  withPrev = false,
): TreemapLeaves {
  const picks = new Map<string, TreemapPick>();
  const names = distinctNames(abills);
  const groups = abills.map((bill): ChartGroup => {
    const label = names.get(bill.id)!;
    const abill = range ? { ...bill, timestamp: range.end } : bill;
    const leaves = (bill.groups ?? []).map(({ groupKey, [metric]: { curr, prev } }) => {
      const name = groupKeyLabel(groupKey);
      picks.set(leafId(label, name), { abill, groupKey: groupKey.key, groupLabel: name, ...range });
      return { name, value: curr.total, ...(withPrev && { prev: prev.total }) };
    });
    const items = leaves.filter(({ value }) => value > EPSILON).sort((one, other) => other.value - one.value);
    return {
      name: label,
      type: bill.type,
      total: items.reduce((sum, { value }) => sum + value, 0),
      ...(withPrev && { prev: items.reduce((sum, { prev }) => sum + (prev ?? 0), 0) }),
      items,
    };
  });
  return {
    groups: groups.filter(({ total }) => total > EPSILON).sort((one, other) => other.total - one.total),
    picks,
  };
}
