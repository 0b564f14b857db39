import type { ReactNode } from 'react';
import type { InventoryProduct } from '#common/inventoryRecords.ts';

/** The one filter that a product's figures set and its table applies. */
export interface WorkspaceFilter {
  /** A column of the product's table. */
  id: string;
  /** One of its values. */
  value: string;
  label: string;
}

/** What stands above a product's table. */
export interface ProductStatsProps {
  filter: WorkspaceFilter | null;
  onFilterChange: (filter: WorkspaceFilter | null) => void;
  onOpenProduct: (product: InventoryProduct) => void;
  /** The page's own buttons and note, for the card of key figures. */
  actions: ReactNode;
  footnote: ReactNode;
}

export interface ProductTableProps {
  externalFilter: WorkspaceFilter | null;
}
