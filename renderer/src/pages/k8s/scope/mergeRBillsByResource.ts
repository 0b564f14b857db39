/*
 * Groups bills by resource and folds the months of each into one, going down from the bill to its
 * charge items and on to their elements. Money and usage are added up, unit prices averaged.
 * Fields that aren't merged come from the first bill of a group, hence from the earliest month. A
 * resource with a single bill is passed through untouched, even if charge items repeat in it.
 */
import { mergeUnitPairs } from '#common/aggregateUsage.ts';
import type { ChargeItem, ChargeItemElement, List, UnitValue } from '#common/billRecords.ts';
import { mergeBills, sumMoney } from '#common/mergeBills.ts';
import type { K8sResourceBill } from '#page/api/K8sService.ts';

/** The mean of a unit's prices. */
function meanPrices(lists: readonly (List<UnitValue> | undefined)[]): UnitValue[] {
  const entries = lists.flatMap(list => list ?? []);
  return mergeUnitPairs(entries).map(({ curr, prev, est, ...rest }) => {
    // Counts the entries that have this unit, not the months, so a month without a price doesn't
    // lower the mean. Prices of 2 and 4 per GB give 6 / 2 = 3. The count is at least 1, as the
    // unit came from these entries.
    const count = entries.filter(({ unit }) => unit === rest.unit).length;
    return { ...rest, curr: curr / count, prev: prev / count, est: est / count };
  });
}

/**
 * Written as JSON so that neighbouring fields can't run into each other and make two different
 * elements look alike.
 */
const elementKey = ({ key, spec, chargeType, regionCode }: ChargeItemElement) =>
  JSON.stringify([key, spec, chargeType, regionCode]);

const mergeElements = (elements: ChargeItemElement[]): ChargeItemElement => ({
  ...elements[0]!,
  bill: mergeBills(elements.map(({ bill }) => bill)),
  usageByUnit: mergeUnitPairs(...elements.map(({ usageByUnit }) => usageByUnit)),
  priceByUnit: meanPrices(elements.map(({ priceByUnit }) => priceByUnit)),
  runningPeriodByUnit: mergeUnitPairs(...elements.map(({ runningPeriodByUnit }) => runningPeriodByUnit)),
});

function mergeChargeItems(items: readonly ChargeItem[]): ChargeItem[] {
  // The name counts only where there is no code: items coded disk and ssd stay apart although both
  // are called Storage.
  const byCode = Map.groupBy(items, ({ code, name }) => code || name);
  return Array.from(byCode.values(), same => ({
    ...same[0]!,
    bill: mergeBills(same.map(({ bill }) => bill)),
    usageSum: mergeUnitPairs(...same.map(({ usageSum }) => usageSum)),
    elements: Array.from(
      Map.groupBy(
        same.flatMap(({ elements }) => elements ?? []),
        elementKey,
      ).values(),
      mergeElements,
    ),
  }));
}

/** One bill for each resource from those of several months, which come in ascending order. */
export function mergeRBillsByResource(rbills: readonly K8sResourceBill[]): K8sResourceBill[] {
  const byResource = Map.groupBy(rbills, ({ resourceId }) => resourceId);
  return Array.from(byResource.values(), months =>
    months.length === 1
      ? months[0]!
      : {
          ...months[0]!,
          ...sumMoney(months),
          chargeItems: mergeChargeItems(months.flatMap(bill => bill.chargeItems ?? [])),
        },
  );
}
