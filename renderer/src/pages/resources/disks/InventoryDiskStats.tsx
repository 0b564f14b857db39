import type { ProductStatsProps } from '../workspace/productContracts.ts';

export function InventoryDiskStats({ actions, footnote }: ProductStatsProps) {
  return (
    <div>
      {actions}
      {footnote}
    </div>
  );
}
