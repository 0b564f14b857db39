import type { ProductTableProps } from '../workspace/productContracts.ts';

export function InventoryNatTable({ externalFilter }: ProductTableProps) {
  return <div>{externalFilter?.label}</div>;
}
