import type { Metric, PBill } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import { periodKeyOf } from '../../history/periodKeyOf.ts';
import type { TrendPoint } from '../../history/trendPoints.ts';

const LISTED = 5;

/** A range as points of a trend, each with the dearest values of a virtual tag. */
export function buildVTagTrend(
  buckets: readonly PBill[],
  metric: Metric,
  labelOf: (value: string) => string,
  others: string,
): TrendPoint[] {
  return buckets.map(bucket => {
    const items = (bucket.byVTag ?? [])
      .map(group => ({ name: labelOf(group.value), value: group[metric].curr.total }))
      .filter(({ value }) => Math.abs(value) > EPSILON)
      .toSorted((one, other) => other.value - one.value);
    const sum = (of: typeof items) => of.reduce((all, { value }) => all + value, 0);
    const rest = sum(items.slice(LISTED));
    const date = periodKeyOf(bucket);
    return {
      label: date.length > 7 ? date.slice(5) : date,
      date,
      // Nothing posted is no cost of zero.
      value: items.length || !bucket.noData ? sum(items) : null,
      total: sum(items),
      forecast: false,
      estimation: null,
      items:
        Math.abs(rest) > EPSILON ? [...items.slice(0, LISTED), { name: others, value: rest }] : items.slice(0, LISTED),
    };
  });
}
