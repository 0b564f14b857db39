import type { ProductTableProps } from '../workspace/productContracts.ts';

export function InventoryEipTable({ externalFilter }: ProductTableProps) {
  return <div>{externalFilter?.label}</div>;
}
