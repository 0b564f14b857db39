import type { ABill, Metric, TimePeriod } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { addUp } from '#page/components/charts/addUp.ts';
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
  const rows = abills.flatMap(bill => {
    const label = names.get(bill.id)!;
    const abill = range ? { ...bill, timestamp: range.end } : bill;
    return (bill.groups ?? []).map(({ groupKey, [metric]: { curr, prev } }) => {
      const item = groupKeyLabel(groupKey);
      picks.set(leafId(label, item), { abill, groupKey: groupKey.key, groupLabel: item, ...range });
      return { group: label, type: bill.type, item, value: curr.total, ...(withPrev && { prev: prev.total }) };
    });
  });
  return { groups: addUp(rows), picks };
}
