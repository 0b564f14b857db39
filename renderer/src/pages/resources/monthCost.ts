import { costSoFar } from '#common/estimates.ts';
import type { InventoryStats } from '#common/inventoryRecords.ts';
import { formatCurrency } from '#common/money.ts';

/** What runs has cost this month. A bill that credits pay comes to 0.00; without one there is no amount yet. */
export const monthCost = ({
  cost,
  costPrev,
  isBilled,
  currency,
}: Pick<InventoryStats, 'cost' | 'costPrev' | 'isBilled' | 'currency'>): string =>
  formatCurrency(isBilled ? cost : costSoFar(cost, costPrev), currency);
