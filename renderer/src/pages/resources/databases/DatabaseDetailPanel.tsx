import type { InventoryDatabase } from '#common/inventoryRecords.ts';

export const DatabaseDetailPanel = ({ row }: { row: InventoryDatabase }) => (
  <p className="px-10 py-3">{row.nativeId}</p>
);
