/*
 * Adds up resource rows into charge items with both sides compared, and ranks the dearest
 * resources with what they were charged for. Rows are grouped by a key, and each group is summed
 * twice per side: scaled for the comparison and plain as a total. The finished items can feed the
 * ranking too, which reads their plain current totals, so the scale has no influence on it.
 */
import { pct, r2, sum } from './overviewNumbers.ts';
import type { OverviewItem, OverviewRaw, OverviewResourceRow, OverviewTopResource } from './overviewRecords.ts';

const TOP = 5;

/** What turns the sums of either side into comparable amounts. */
export interface Scale {
  curr: number;
  prev: number;
}

interface Part {
  side: 'curr' | 'prev';
  amount: number;
}

function sumsOf(parts: readonly Part[], scale: Scale) {
  const sums = { curr: 0, prev: 0, currTotal: 0, prevTotal: 0 };
  for (const { side, amount } of parts) {
    // With a scale of 0.1 for curr, amounts of 30 and 20 give a curr of 5 and a currTotal of 50.
    sums[side] += amount * scale[side];
    sums[`${side}Total`] += amount;
  }
  return sums;
}

/**
 * Kept apart from the summing, so that differences can still be taken from the full sums.
 */
const rounded = ({ curr, prev, currTotal, prevTotal }: ReturnType<typeof sumsOf>) => ({
  curr: r2(curr),
  prev: r2(prev),
  currTotal: r2(currTotal),
  prevTotal: r2(prevTotal),
});

const resourceName = ({ alias, resourceId }: OverviewResourceRow) => alias || resourceId;

/** The charge items of each resource, both sides beside each other, in the order in which they were first seen. */
export function comparedItems(rows: readonly OverviewResourceRow[], scale: Scale): OverviewItem[] {
  // The key is JSON because plainly joined parts could collide: "a" and "bc" would read like "ab"
  // and "c".
  const items = Map.groupBy(rows, ({ service, resourceId, chargeItem }) =>
    JSON.stringify([service, resourceId, chargeItem]),
  );
  return Array.from(items.values(), own => {
    // Rows of one item may lack the alias, so the first row that has one names it. A group is
    // never empty, so its first row exists.
    const known = own.find(({ alias }) => alias) ?? own[0]!;
    const sums = sumsOf(
      own.map(({ side, pay }) => ({ side, amount: pay })),
      scale,
    );
    // Quantities add up only within one unit, so each keeps its unit and side until they are
    // grouped below.
    const used = own.flatMap(({ side, usage }) => usage.map(({ unit, qty }) => ({ unit, side, amount: qty })));
    // The delta comes from unrounded sums and may differ from the rounded sides: 1.004 against
    // 0.996 shows 1 and 1, but a delta of 0.01.
    return {
      resourceId: known.resourceId,
      resource: resourceName(known),
      service: known.service,
      region: known.region,
      chargeItem: known.chargeItem,
      ...rounded(sums),
      delta: r2(sums.curr - sums.prev),
      deltaPct: pct(sums.curr, sums.prev),
      usage: Array.from(
        Map.groupBy(used, ({ unit }) => unit),
        ([unit, parts]) => ({ unit, ...rounded(sumsOf(parts, scale)) }),
      ),
    };
  });
}

interface Charge extends Pick<OverviewItem, 'resourceId' | 'resource' | 'service' | 'region' | 'chargeItem'> {
  amount: number;
  usage: { unit: string; quantity: number }[];
}

const dearestFirst = (one: { amount: number }, other: { amount: number }) => other.amount - one.amount;

/** The dearest resources, from those that were asked for, else from all items; and how many cost anything. */
export function topResources(
  { briefResources }: Pick<OverviewRaw, 'briefResources'>,
  items: readonly OverviewItem[],
): { top: OverviewTopResource[]; count: number } {
  // An empty list counts as asked for and gives no resources; only an absent one falls back to the
  // items.
  const charges: Charge[] = briefResources
    ? briefResources.map(row => ({
        ...row,
        resource: resourceName(row),
        amount: row.pay,
        usage: row.usage.map(({ unit, qty }) => ({ unit, quantity: qty })),
      }))
    : items.map(item => ({
        ...item,
        amount: item.currTotal,
        usage: item.usage.map(({ unit, currTotal }) => ({ unit, quantity: currTotal })),
      }));
  // Negative charges stay in and lower their resource's sum. Without an id, the shown name tells
  // resources apart.
  const byResource = Map.groupBy(
    charges.filter(({ amount }) => amount !== 0),
    ({ service, resourceId, resource }) => JSON.stringify([service, resourceId || resource]),
  );
  const resources = Array.from(byResource.values(), own => ({ own, amount: sum(own.map(({ amount }) => amount)) }));
  // Rounding precedes the filter, so 0.004 becomes 0 and drops out. The sort is stable: equal
  // amounts stay in the order first seen.
  const top = resources
    .map(({ own, amount }) => ({ own, amount: r2(amount) }))
    .filter(({ amount }) => amount > 0)
    .toSorted(dearestFirst)
    .slice(0, TOP);
  return {
    top: top.map(({ own, amount }) => {
      const { resourceId, resource, service, region } = own[0]!;
      return { resourceId, resource, service, region, amount, chargeItems: chargeItemsOf(own) };
    }),
    // Resources below a cent aren't listed, but they count.
    count: resources.filter(({ amount }) => amount > 0).length,
  };
}

function chargeItemsOf(charges: readonly Charge[]): OverviewTopResource['chargeItems'] {
  const items = Array.from(
    Map.groupBy(charges, ({ chargeItem }) => chargeItem),
    ([name, own]) => {
      // Only positive quantities are shown as usage, while the amount below includes every charge
      // of the item.
      const used = own.flatMap(({ usage }) => usage).filter(({ quantity }) => quantity > 0);
      const usage = Array.from(
        Map.groupBy(used, ({ unit }) => unit),
        ([unit, parts]) => ({ unit, quantity: sum(parts.map(({ quantity }) => quantity)) }),
      );
      return { name, amount: sum(own.map(({ amount }) => amount)), usage };
    },
  );
  return items.toSorted(dearestFirst);
}
