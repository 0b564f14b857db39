import type { ProductStatsProps } from '../workspace/productContracts.ts';

export function InventoryOssStats({ actions, footnote }: ProductStatsProps) {
  return (
    <div>
      {actions}
      {footnote}
    </div>
  );
}
