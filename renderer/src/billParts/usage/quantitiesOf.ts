import { addUnits } from '#common/aggregateUsage.ts';
import type { ChargeItem, UnitValue } from '#common/billRecords.ts';

/** The usage of all price lines of an item, and each of their prices once. */
export function quantitiesOf(item: ChargeItem | undefined) {
  const sums = { usageByUnit: [] as UnitValue[], runningPeriodByUnit: [] as UnitValue[] };
  const prices = new Map<string, UnitValue>();
  for (const { priceByUnit, usageByUnit, runningPeriodByUnit } of item?.elements ?? []) {
    addUnits(sums.usageByUnit, usageByUnit ?? []);
    addUnits(sums.runningPeriodByUnit, runningPeriodByUnit ?? []);
    for (const price of priceByUnit ?? []) prices.set(`${price.curr} ${price.unit}`, price);
  }
  return { ...sums, priceByUnit: [...prices.values()] };
}
