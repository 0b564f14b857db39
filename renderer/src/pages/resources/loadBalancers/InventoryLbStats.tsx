import type { ProductStatsProps } from '../workspace/productContracts.ts';

export function InventoryLbStats({ actions, footnote }: ProductStatsProps) {
  return (
    <div>
      {actions}
      {footnote}
    </div>
  );
}
