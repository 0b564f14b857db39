import type { ProductTableProps } from '../workspace/productContracts.ts';

export function InventoryDatabaseTable({ externalFilter }: ProductTableProps) {
  return <div>{externalFilter?.label}</div>;
}
