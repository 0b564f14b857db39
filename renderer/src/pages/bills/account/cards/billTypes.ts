import type { List, Metric, OrderEntry } from '#common/billRecords.ts';

/** What is read of a usage answer's periods. */
export interface OrderBucket {
  byGroup?: List<{ orderList?: List<Pick<OrderEntry, 'type' | Metric>> }>;
}

export interface BillType {
  /** The engine's name of the type; may be "". */
  type: string;
  amount: number;
  color: string;
}

const NOTHING = 0.000001;
const FIXED_COLORS = ['PayAsYouGoBill', 'SubscriptionOrder', 'Refund', 'Adjustment'];

/** A type keeps its colour, whatever others are there. */
function colorIndex(type: string): number {
  const fixed = FIXED_COLORS.indexOf(type);
  if (fixed >= 0) return fixed;
  const sum = Array.from(type).reduce((total, character) => total + character.charCodeAt(0), 0);
  return 3 + (sum % 3);
}

/** The sums of all bill types, the largest first. */
export function billTypes(buckets: readonly OrderBucket[], metric: Metric, colors: readonly string[]): BillType[] {
  const sums = new Map<string, number>();
  for (const { byGroup } of buckets) {
    for (const { orderList } of byGroup ?? []) {
      for (const { type, [metric]: amount } of orderList ?? []) {
        if (Number.isFinite(amount)) sums.set(type, (sums.get(type) ?? 0) + amount);
      }
    }
  }
  return Array.from(sums, ([type, amount]) => ({ type, amount, color: colors[colorIndex(type) % colors.length]! }))
    .filter(({ amount }) => Math.abs(amount) >= NOTHING)
    .sort((a, b) => Math.abs(b.amount) - Math.abs(a.amount) || (a.type < b.type ? -1 : 1));
}
