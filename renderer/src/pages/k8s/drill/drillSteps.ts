import type { K8sBill } from '#page/api/K8sService.ts';
import { type DrillDimension, isLabelDimension } from './drillDimensions.ts';

/** One column of a drill. */
export interface DrillStep {
  /** A dimension, or the charge items. */
  dimId: string;
  /** The chosen value; null: none yet. */
  value: string | null;
}

/** The column that ends a drill: what the cloud charges for. */
export const CHARGE_ITEMS = 'chargeitem';

export interface DrillEntry {
  value: string;
  payment: number;
}

/** The dimensions on offer after some steps. A row has many labels: one of them is enough to tell it apart. */
export function unusedDimensions(dimensions: readonly DrillDimension[], steps: readonly DrillStep[]): DrillDimension[] {
  const used = new Set(steps.map(({ dimId }) => dimId));
  const labelUsed = steps.some(({ dimId }) => isLabelDimension(dimId));
  return dimensions.filter(({ id }) => !used.has(id) && !(labelUsed && isLabelDimension(id)));
}

/** Chooses a value: what follows opens by itself, later columns close. */
export function pickValue(
  dimensions: readonly DrillDimension[],
  steps: readonly DrillStep[],
  at: number,
  value: string,
): DrillStep[] {
  const picked = [...steps.slice(0, at), { ...steps[at]!, value }];
  return [...picked, { dimId: unusedDimensions(dimensions, picked)[0]?.id ?? CHARGE_ITEMS, value: null }];
}

/** The rows of each column: those of the group under the choices before it. */
export function rowsOfSteps(
  dimensions: readonly DrillDimension[],
  steps: readonly DrillStep[],
  rows: readonly K8sBill[],
): (readonly K8sBill[])[] {
  let left = rows;
  let open = false;
  return steps.map(({ dimId, value }) => {
    const own = left;
    const dimension = dimensions.find(({ id }) => id === dimId);
    open ||= value === null || !dimension;
    if (!open) left = own.filter(row => dimension!.valueOf(row) === value);
    return own;
  });
}

/** Adds payments up by name, the largest first. What has no name isn't listed. */
export function listEntries<Item>(
  items: readonly Item[],
  nameOf: (item: Item) => string,
  paymentOf: (item: Item) => number,
): DrillEntry[] {
  const payments = new Map<string, number>();
  for (const item of items) {
    const name = nameOf(item);
    if (name) payments.set(name, (payments.get(name) ?? 0) + paymentOf(item));
  }
  return Array.from(payments, ([value, payment]) => ({ value, payment })).sort((a, b) => b.payment - a.payment);
}
