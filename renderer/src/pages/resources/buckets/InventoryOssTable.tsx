import type { ProductTableProps } from '../workspace/productContracts.ts';

export function InventoryOssTable({ externalFilter }: ProductTableProps) {
  return <div>{externalFilter?.label}</div>;
}
