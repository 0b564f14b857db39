import type { InventoryNatGateway } from '#common/inventoryRecords.ts';

export const NatDetailPanel = ({ row }: { row: InventoryNatGateway }) => <p className="px-10 py-3">{row.nativeId}</p>;
