import type { ProductTableProps } from '../workspace/productContracts.ts';

export function InventoryServerTable({ externalFilter }: ProductTableProps) {
  return <div>{externalFilter?.label}</div>;
}
