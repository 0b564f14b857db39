import type { ProductStatsProps } from '../workspace/productContracts.ts';

export function InventoryServerStats({ actions, footnote }: ProductStatsProps) {
  return (
    <div>
      {actions}
      {footnote}
    </div>
  );
}
