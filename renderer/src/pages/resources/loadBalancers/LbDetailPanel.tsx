import type { InventoryLoadBalancer } from '#common/inventoryRecords.ts';

export const LbDetailPanel = ({ row }: { row: InventoryLoadBalancer }) => <p className="px-10 py-3">{row.nativeId}</p>;
