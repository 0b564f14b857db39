import type { ProductStatsProps } from '../workspace/productContracts.ts';

export function InventoryNatStats({ actions, footnote }: ProductStatsProps) {
  return (
    <div>
      {actions}
      {footnote}
    </div>
  );
}
