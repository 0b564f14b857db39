import { pct, r2 } from './overviewNumbers.ts';
import type { OverviewItem, OverviewRaw, OverviewResourceRow, OverviewTopResource } from './overviewRecords.ts';

const TOP = 5;

/** What turns the sums of either side into comparable amounts. */
export interface Scale {
  curr: number;
  prev: number;
}

interface Sides {
  curr: number;
  prev: number;
  currTotal: number;
  prevTotal: number;
}
const noSides = (): Sides => ({ curr: 0, prev: 0, currTotal: 0, prevTotal: 0 });

function add(to: Sides, side: 'curr' | 'prev', amount: number, scale: Scale): void {
  to[side] += amount * scale[side];
  to[`${side}Total`] += amount;
}

/** A key of several texts that no other texts can make. */
const keyOf = (...texts: string[]) => texts.join('\u0000');

/** The charge items of each resource, both sides beside each other, in the order in which they were first seen. */
export function overviewItems(rows: readonly OverviewResourceRow[], scale: Scale): OverviewItem[] {
  const items = new Map<string, { row: OverviewResourceRow; sides: Sides; units: Map<string, Sides> }>();
  for (const row of rows) {
    const key = keyOf(row.service, row.resourceId, row.chargeItem);
    let item = items.get(key);
    if (!item) items.set(key, (item = { row, sides: noSides(), units: new Map() }));
    else if (!item.row.alias && row.alias) item.row = row;
    add(item.sides, row.side, row.pay, scale);
    for (const { unit, qty } of row.usage) {
      let sides = item.units.get(unit);
      if (!sides) item.units.set(unit, (sides = noSides()));
      add(sides, row.side, qty, scale);
    }
  }
  return Array.from(items.values(), ({ row, sides, units }) => ({
    resourceId: row.resourceId,
    resource: row.alias || row.resourceId,
    service: row.service,
    region: row.region,
    chargeItem: row.chargeItem,
    currTotal: r2(sides.currTotal),
    prevTotal: r2(sides.prevTotal),
    curr: r2(sides.curr),
    prev: r2(sides.prev),
    delta: r2(sides.curr - sides.prev),
    deltaPct: pct(sides.curr, sides.prev),
    usage: Array.from(units, ([unit, usage]) => ({
      unit,
      curr: r2(usage.curr),
      prev: r2(usage.prev),
      currTotal: r2(usage.currTotal),
      prevTotal: r2(usage.prevTotal),
    })),
  }));
}

interface ResourceEntry {
  resourceId: string;
  resource: string;
  service: string;
  region: string;
  chargeItem: string;
  amount: number;
  usage: { unit: string; quantity: number }[];
}

const briefEntry = (row: OverviewResourceRow): ResourceEntry => ({
  ...row,
  resource: row.alias || row.resourceId,
  amount: row.pay,
  usage: row.usage.map(({ unit, qty }) => ({ unit, quantity: qty })),
});
const itemEntry = (item: OverviewItem): ResourceEntry => ({
  ...item,
  amount: item.currTotal,
  usage: item.usage.map(({ unit, currTotal }) => ({ unit, quantity: currTotal })),
});

/** The dearest resources, from those that were asked for, else from all items; and how many cost anything. */
export function topResources(
  { briefResources }: Pick<OverviewRaw, 'briefResources'>,
  items: readonly OverviewItem[],
): { top: OverviewTopResource[]; count: number } {
  const resources = new Map<string, OverviewTopResource>();
  for (const entry of briefResources ? briefResources.map(briefEntry) : items.map(itemEntry)) {
    if (entry.amount === 0) continue;
    const { resourceId, resource, service, region, chargeItem, amount, usage } = entry;
    const key = keyOf(service, resourceId || resource);
    let known = resources.get(key);
    if (!known) resources.set(key, (known = { resourceId, resource, service, region, amount: 0, chargeItems: [] }));
    known.amount += amount;
    let item = known.chargeItems.find(({ name }) => name === chargeItem);
    if (!item) known.chargeItems.push((item = { name: chargeItem, amount: 0, usage: [] }));
    item.amount += amount;
    for (const { unit, quantity } of usage) {
      if (!(quantity > 0)) continue;
      const sameUnit = item.usage.find(each => each.unit === unit);
      if (sameUnit) sameUnit.quantity += quantity;
      else item.usage.push({ unit, quantity });
    }
  }
  const all = [...resources.values()];
  const top = all
    .map(resource => ({
      ...resource,
      amount: r2(resource.amount),
      chargeItems: resource.chargeItems.toSorted((one, other) => other.amount - one.amount),
    }))
    .filter(({ amount }) => amount > 0)
    .toSorted((one, other) => other.amount - one.amount)
    .slice(0, TOP);
  return { top, count: all.filter(({ amount }) => amount > 0).length };
}
