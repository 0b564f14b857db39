/*
 * Holds the one filter that the figures and the table share: Stats shows it and replaces or clears
 * it, and Table receives it as externalFilter. A new choice takes the place of the last, and null
 * sets the table free.
 */
import { type ReactNode, useState } from 'react';
import type { InventoryProduct } from '#common/inventoryRecords.ts';
import type { ProductView } from '../productViews.ts';
import type { WorkspaceFilter } from './productContracts.ts';

interface ProductWorkspaceProps extends ProductView {
  onOpenProduct: (product: InventoryProduct) => void;
  actions: ReactNode;
  footnote: ReactNode;
}

/** One product: its figures, which can narrow the table under them. */
export function ProductWorkspace({ Stats, Table, ...page }: ProductWorkspaceProps) {
  const [filter, setFilter] = useState<WorkspaceFilter | null>(null);
  return (
    <div className="flex flex-col gap-3">
      <Stats {...page} filter={filter} onFilterChange={setFilter} />
      <Table externalFilter={filter} />
    </div>
  );
}
