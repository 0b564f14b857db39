/*
 * Turns the bills of a range into trend points and lists the groups that can be drawn over them.
 * Whether a bill has an actual amount decides the rest of its point: the total, the items and the
 * overlaid group follow what was posted, or else what is expected. The value that overlayGroups
 * offers is what trendPoints takes as its overlay, since both identify a group in the same way.
 */
import type { ABill, BillGroup, Metric } from '#common/billRecords.ts';
import { trendEstimateValues } from '#common/estimates.ts';
import { EPSILON } from '#common/money.ts';
import { listedPeriodOf } from '#common/periodKeyOf.ts';
import type { TrendTooltipPoint } from '#page/components/charts/TrendTooltip.tsx';

export interface TrendPoint extends TrendTooltipPoint {
  label: string;
  /**
   * Null where nothing is posted, which leaves a gap instead of a drop to zero.
   */
  value: number | null;
  estimation: number | null;
  /** What the chosen group cost. */
  group?: number | null;
}

const LISTED = 5;

/**
 * Identifies a group for the overlay. Changing it for one of its two users alone would make a
 * chosen group impossible to find.
 */
const groupName = ({ groupKey }: BillGroup) => groupKey?.key || groupKey?.desc || '';

/** The largest parts of a period; what the others come to is one item more. */
export function largestItems(parts: readonly { name: string; value: number }[], others: string) {
  // Sizes are compared without their sign so that refunds stay in, but the order is by signed
  // value, which puts them last.
  const items = parts.filter(({ value }) => Math.abs(value) > EPSILON).toSorted((a, b) => b.value - a.value);
  const rest = items.slice(LISTED).reduce((sum, { value }) => sum + value, 0);
  const shown = items.slice(0, LISTED);
  // The rest may cancel out, as 2 and -2 do, and then gets no item.
  return Math.abs(rest) > EPSILON ? [...shown, { name: others, value: rest }] : shown;
}

/** A range as points of a trend: what was posted, and what is expected. */
export function trendPoints(
  bills: readonly ABill[],
  metric: Metric,
  asOf: string,
  others: string,
  overlay?: string,
): TrendPoint[] {
  // The first bill speaks for the whole range, so bills of mixed granularity would share one label
  // format.
  const daily = bills[0]?.granularity === 'daily';
  return bills.map(bill => {
    const { actual, estimate } = trendEstimateValues(bill, metric, asOf);
    const groups = bill.groups ?? [];
    const parts = groups.map(group => ({
      name: group.groupKey?.name || group.groupKey?.desc || group.groupKey?.key || '—',
      value: (actual === null ? group[metric]?.est?.total : group[metric]?.curr?.total) ?? 0,
    }));
    // A day such as 2024-06-09 becomes 06-09, and a month keeps its year, as in 2024-06.
    const label = daily ? bill.timestamp.slice(5, 10) : bill.timestamp.slice(0, 7);
    const point: TrendPoint = {
      label,
      value: actual,
      estimation: estimate,
      date: listedPeriodOf(bill),
      total: actual ?? estimate ?? 0,
      forecast: actual === null && estimate !== null,
      estimate: actual === null ? undefined : (estimate ?? undefined),
      items: largestItems(parts, others),
    };
    if (overlay === undefined) return point;
    const group = groups.find(each => groupName(each) === overlay);
    // Zero means posted without any cost for this group; null means that nothing is posted yet.
    return { ...point, group: actual === null ? null : (group?.[metric]?.curr?.total ?? 0) };
  });
}

/** The groups that occur anywhere in the range, by their keys. */
export function overlayGroups(bills: readonly ABill[]): { value: string; label: string }[] {
  const labels = new Map<string, string>();
  for (const bill of bills) {
    for (const group of bill.groups ?? []) {
      const key = groupName(group);
      if (!key || labels.has(key)) continue;
      const { name = key, desc } = group.groupKey;
      // A group known only by its description has that as its key too, so the label doesn't say it
      // twice.
      labels.set(key, desc && desc !== key ? `${name} · ${desc}` : name);
    }
  }
  return [...labels].map(([value, label]) => ({ value, label })).sort((a, b) => a.value.localeCompare(b.value));
}
