import type { LucideIcon } from 'lucide-react';
import type { InventoryStats } from '#common/inventoryRecords.ts';
import type { KpiItem } from './KpiCard.tsx';

/** How many of a product's resources run: "161/169". */
export const runningItem = (
  { running, total }: InventoryStats,
  look: { icon: LucideIcon; label: string },
): KpiItem => ({
  id: 'count',
  ...look,
  value: (
    <>
      {running}
      <span className="text-caption font-normal text-muted-foreground">{`/${total}`}</span>
    </>
  ),
  tone: running > 0 ? 'success' : 'muted',
});
