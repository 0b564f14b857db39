import type { ProductTableProps } from '../workspace/productContracts.ts';

export function InventoryDiskTable({ externalFilter }: ProductTableProps) {
  return <div>{externalFilter?.label}</div>;
}
