import type { InventoryStats } from '#common/inventoryRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { monthCost } from '../monthCost.ts';
import type { KpiItem } from './KpiCard.tsx';

/** What a product costs this month, beside the month before: the headline of its figures. */
export const costItem = (stats: InventoryStats, { label, before }: { label: string; before: string }): KpiItem => ({
  id: 'cost',
  label,
  value: monthCost(stats),
  sub: `${before} ${formatCurrency(stats.costPrev, stats.currency)}`,
});
