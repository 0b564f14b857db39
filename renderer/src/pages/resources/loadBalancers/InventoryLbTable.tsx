import type { ProductTableProps } from '../workspace/productContracts.ts';

export function InventoryLbTable({ externalFilter }: ProductTableProps) {
  return <div>{externalFilter?.label}</div>;
}
