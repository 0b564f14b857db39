import type { LucideIcon } from 'lucide-react';
import type { InventoryProduct } from '#common/inventoryRecords.ts';
import type { WorkspaceFilter } from '../workspace/productContracts.ts';

/** Something to look at. A click narrows the table to it or opens the product that it is about. */
export interface KpiAlert {
  id: string;
  label: string;
  /** A text where the count stands beside what it is counted from: "41/161". */
  count: number | string;
  tone: 'high' | 'mid' | 'low';
  icon: LucideIcon;
  filter?: WorkspaceFilter;
  go?: InventoryProduct;
}

export const isSameFilter = (one: WorkspaceFilter | null, other: WorkspaceFilter): boolean =>
  one?.id === other.id && one.value === other.value;

/** The filter after a click on an alert: its own, or none if that was on already. */
export function toggleAlertFilter(
  current: WorkspaceFilter | null,
  { filter }: Pick<KpiAlert, 'filter'>,
): WorkspaceFilter | null {
  if (!filter) return current;
  return isSameFilter(current, filter) ? null : filter;
}
