import { firstOf, pct, r2 } from './overviewNumbers.ts';
import type { OverviewItem, OverviewRaw, OverviewResourceRow, OverviewTopResource } from './overviewRecords.ts';

const TOP = 5;

/** What turns the sums of either side into comparable amounts. */
export interface Scale {
  curr: number;
  prev: number;
}

/**
 * One charge item of one resource, with both sides summed and scaled. Amounts are rounded to the cent unless said
 * otherwise.
 */
export interface ComparedItem {
  /** The first that knows the resource's name, else the first of all. */
  row: OverviewResourceRow;
  curr: number;
  prev: number;
  delta: number;
  amount: number;
  exact: { curr: number; prev: number; currTotal: number; prevTotal: number };
  /** Place of its last row; each row knows the one before. */
  lastRow: number;
  /** The next charge item of the same resource. */
  sibling: ComparedItem | undefined;
}

export const resourceName = ({ alias, resourceId }: OverviewResourceRow) => alias || resourceId;

/**
 * The charge items of each resource, both sides beside each other, in the order in which they were first seen. An
 * account has tens of thousands and a brief shows a few dozen, so `shown` makes what only those need.
 */
export class ComparedItems {
  readonly all: ComparedItem[] = [];
  readonly #rows: readonly OverviewResourceRow[];
  readonly #scale: Scale;
  /** For each row the one before it of the same item, or -1. */
  readonly #before: Int32Array;

  constructor(rows: readonly OverviewResourceRow[], scale: Scale) {
    this.#rows = rows;
    this.#scale = scale;
    this.#before = new Int32Array(rows.length);
    const firstOfResource = new Map<string, ComparedItem>();
    for (let index = 0; index < rows.length; index++) {
      const row = rows[index]!;
      const first = firstOfResource.get(row.resourceId);
      let item = first;
      while (item && (item.row.chargeItem !== row.chargeItem || item.row.service !== row.service)) item = item.sibling;
      this.#before[index] = item ? item.lastRow : -1;
      if (!item) {
        const exact = { curr: 0, prev: 0, currTotal: 0, prevTotal: 0 };
        item = { row, curr: 0, prev: 0, delta: 0, amount: 0, exact, lastRow: index, sibling: first?.sibling };
        if (first) first.sibling = item;
        else firstOfResource.set(row.resourceId, item);
        this.all.push(item);
      }
      item.lastRow = index;
      if (!item.row.alias && row.alias) item.row = row;
      if (row.side === 'curr') item.exact.currTotal += row.pay;
      else item.exact.prevTotal += row.pay;
      item.exact[row.side] += row.pay * scale[row.side];
    }
    for (const item of this.all) {
      const { curr, prev, currTotal } = item.exact;
      item.curr = r2(curr);
      item.prev = r2(prev);
      item.delta = r2(curr - prev);
      item.amount = r2(currTotal);
    }
  }

  shown(item: ComparedItem): OverviewItem {
    const { row, curr, prev, delta, amount, exact } = item;
    return {
      resourceId: row.resourceId,
      resource: resourceName(row),
      service: row.service,
      region: row.region,
      chargeItem: row.chargeItem,
      currTotal: amount,
      prevTotal: r2(exact.prevTotal),
      curr,
      prev,
      delta,
      deltaPct: pct(exact.curr, exact.prev),
      usage: this.usageOf(item),
    };
  }

  usageOf({ lastRow }: ComparedItem): OverviewItem['usage'] {
    const own: OverviewResourceRow[] = [];
    for (let index = lastRow; index >= 0; index = this.#before[index]!) own.push(this.#rows[index]!);
    const units = new Map<string, ComparedItem['exact']>();
    for (const { side, usage } of own.toReversed()) {
      for (const { unit, qty } of usage) {
        let sums = units.get(unit);
        if (!sums) units.set(unit, (sums = { curr: 0, prev: 0, currTotal: 0, prevTotal: 0 }));
        sums[side] += qty * this.#scale[side];
        sums[`${side}Total`] += qty;
      }
    }
    return Array.from(units, ([unit, { curr, prev, currTotal, prevTotal }]) => ({
      unit,
      curr: r2(curr),
      prev: r2(prev),
      currTotal: r2(currTotal),
      prevTotal: r2(prevTotal),
    }));
  }
}

interface Charge {
  row: OverviewResourceRow;
  amount: number;
}

interface ResourceCost {
  first: OverviewResourceRow;
  amount: number;
}

const idOf = (row: OverviewResourceRow) => row.resourceId || resourceName(row);

/** The dearest resources, from those that were asked for, else from all items; and how many cost anything. */
export function topResources(
  { briefResources }: Pick<OverviewRaw, 'briefResources'>,
  items: ComparedItems,
): { top: OverviewTopResource[]; count: number } {
  if (briefResources) {
    const charges = briefResources.map(row => ({ row, amount: row.pay }));
    return dearest(charges, ({ row }) => row.usage.map(({ unit, qty }) => ({ unit, quantity: qty })));
  }
  return dearest(items.all, item => items.usageOf(item).map(({ unit, currTotal }) => ({ unit, quantity: currTotal })));
}

type Usage = OverviewTopResource['chargeItems'][number]['usage'];

function dearest<Each extends Charge>(charges: readonly Each[], usageOf: (charge: Each) => Usage) {
  const byService = new Map<string, Map<string, ResourceCost>>();
  const resources: ResourceCost[] = [];
  for (const { row, amount } of charges) {
    if (amount === 0) continue;
    let own = byService.get(row.service);
    if (!own) byService.set(row.service, (own = new Map()));
    let resource = own.get(idOf(row));
    if (!resource) {
      own.set(idOf(row), (resource = { first: row, amount: 0 }));
      resources.push(resource);
    }
    resource.amount += amount;
  }
  const costing = resources.filter(({ amount }) => r2(amount) > 0);
  const top = firstOf(costing, TOP, (one, other) => r2(other.amount) - r2(one.amount));
  return {
    top: top.map(({ first, amount }): OverviewTopResource => {
      const own = charges.filter(
        charge => charge.amount !== 0 && charge.row.service === first.service && idOf(charge.row) === idOf(first),
      );
      return {
        resourceId: first.resourceId,
        resource: resourceName(first),
        service: first.service,
        region: first.region,
        amount: r2(amount),
        chargeItems: chargeItemsOf(own, usageOf),
      };
    }),
    // Resources below a cent aren't listed, but they count.
    count: resources.filter(({ amount }) => amount > 0).length,
  };
}

function chargeItemsOf<Each extends Charge>(charges: readonly Each[], usageOf: (charge: Each) => Usage) {
  const chargeItems: OverviewTopResource['chargeItems'] = [];
  for (const charge of charges) {
    const name = charge.row.chargeItem;
    let item = chargeItems.find(each => each.name === name);
    if (!item) chargeItems.push((item = { name, amount: 0, usage: [] }));
    item.amount += charge.amount;
    for (const { unit, quantity } of usageOf(charge)) {
      if (!(quantity > 0)) continue;
      const sameUnit = item.usage.find(each => each.unit === unit);
      if (sameUnit) sameUnit.quantity += quantity;
      else item.usage.push({ unit, quantity });
    }
  }
  return chargeItems.toSorted((one, other) => other.amount - one.amount);
}
