import type { ProductStatsProps } from '../workspace/productContracts.ts';

export function InventoryDatabaseStats({ actions, footnote }: ProductStatsProps) {
  return (
    <div>
      {actions}
      {footnote}
    </div>
  );
}
