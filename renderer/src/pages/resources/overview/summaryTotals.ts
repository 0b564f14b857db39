import type { InventorySummaryItem } from '#common/inventoryRecords.ts';
import { currencyOf } from '#common/money.ts';

/** By how much a cost has changed, 0.1 for a tenth more; null without one to compare it with. */
export const changeOf = (cost: number, before: number): number | null => (before > 0 ? (cost - before) / before : null);

const sum = (items: readonly InventorySummaryItem[], field: 'count' | 'activeCount' | 'cost' | 'costPrev') =>
  items.reduce((total, item) => total + item[field], 0);

/** Amounts of different currencies are never added up, nor compared as one. */
export function summaryTotals(summary: readonly InventorySummaryItem[]) {
  const byCurrency = Map.groupBy(summary, item => currencyOf(item));
  return {
    count: sum(summary, 'count'),
    active: sum(summary, 'activeCount'),
    costs: [...byCurrency].map(([currency, items]) => {
      const [cost, costPrev] = [sum(items, 'cost'), sum(items, 'costPrev')];
      return { currency, cost, costPrev, change: byCurrency.size === 1 ? changeOf(cost, costPrev) : null };
    }),
  };
}
