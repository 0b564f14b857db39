import type { ABill, Amount, Metric } from '#common/billRecords.ts';

export interface DayCost {
  /** What was posted or, on a day to come, is expected; undefined when neither is known. */
  amount: Amount | undefined;
  forecast: boolean;
}

/** What a calendar shows of a day's bill. */
export function dayCost(bill: ABill | undefined, metric: Metric): DayCost {
  if (!bill?.noData) return { amount: bill?.[metric]?.curr, forecast: false };
  const expected = bill[metric]?.est;
  const forecast = Number.isFinite(expected?.total) && expected!.total > 0;
  return { amount: forecast ? expected : undefined, forecast };
}
