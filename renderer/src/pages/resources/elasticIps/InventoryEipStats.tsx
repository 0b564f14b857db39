import type { ProductStatsProps } from '../workspace/productContracts.ts';

export function InventoryEipStats({ actions, footnote }: ProductStatsProps) {
  return (
    <div>
      {actions}
      {footnote}
    </div>
  );
}
