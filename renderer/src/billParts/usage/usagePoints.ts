import { mergeUnitPairs } from '#common/aggregateUsage.ts';
import type { Granularity, UsageGroup, UsagePeriod } from '#common/billRecords.ts';
import { normalizeTs } from './normalizeTs.ts';

/**
 * A usage row's periods as its bill names them. Partial months come day by day: under the name of their month the days
 * add up, while a price stays that of the first.
 */
export function usagePoints({ periods = [] }: Pick<UsageGroup, 'periods'>, granularity: Granularity): UsagePeriod[] {
  const points = new Map<string, UsagePeriod>();
  for (const period of periods) {
    const timestamp = normalizeTs(period.timestamp, granularity);
    const known = points.get(timestamp);
    points.set(timestamp, known ? sum(known, period) : { ...period, timestamp });
  }
  return [...points.values()];
}

function sum(known: UsagePeriod, next: UsagePeriod): UsagePeriod {
  return {
    timestamp: known.timestamp,
    price: known.price + next.price,
    invoice: known.invoice + next.invoice,
    coupon: known.coupon + next.coupon,
    payment: known.payment + next.payment,
    usageByUnit: mergeUnitPairs(known.usageByUnit, next.usageByUnit),
    priceByUnit: known.priceByUnit?.length ? known.priceByUnit : next.priceByUnit,
  };
}
