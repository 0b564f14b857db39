import type { InventoryStats } from '#common/inventoryRecords.ts';
import { formatCurrency } from '#common/money.ts';
import type { KpiItem } from './KpiCard.tsx';

/** What a product costs this month, beside the month before: the headline of its figures. */
export const costItem = (
  { cost, costPrev, currency }: InventoryStats,
  { label, before }: { label: string; before: string },
): KpiItem => ({
  id: 'cost',
  label,
  value: formatCurrency(cost, currency),
  sub: `${before} ${formatCurrency(costPrev, currency)}`,
});
