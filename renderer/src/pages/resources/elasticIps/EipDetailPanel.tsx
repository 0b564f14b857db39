import type { InventoryElasticIp } from '#common/inventoryRecords.ts';

export const EipDetailPanel = ({ row }: { row: InventoryElasticIp }) => <p className="px-10 py-3">{row.nativeId}</p>;
