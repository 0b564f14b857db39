import type { InventorySummaryItem } from '#common/inventoryRecords.ts';
import { currencyOf } from '#common/money.ts';

/** By how much a cost has changed, 0.1 for a tenth more; null without one to compare it with. */
export const changeOf = (cost: number, before: number): number | null => (before > 0 ? (cost - before) / before : null);

export function summaryTotals(summary: readonly InventorySummaryItem[]) {
  const sum = (field: 'count' | 'activeCount' | 'cost' | 'costPrev') =>
    summary.reduce((total, item) => total + item[field], 0);
  const [count, active, cost, costPrev] = [sum('count'), sum('activeCount'), sum('cost'), sum('costPrev')];
  const currency = currencyOf(...summary);
  return { count, active, cost, costPrev, currency, change: changeOf(cost, costPrev) };
}
