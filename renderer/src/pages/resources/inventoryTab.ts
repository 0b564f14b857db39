import { useState } from 'react';
import type { InventoryProduct } from '#common/inventoryRecords.ts';
import { INVENTORY_PRODUCTS } from './inventoryProducts.ts';

/** "all" is the overview. */
export type InventoryTab = 'all' | InventoryProduct;

const STORAGE_KEY = 'resources:activeTab';

function loadTab(): InventoryTab {
  try {
    const stored = localStorage.getItem(STORAGE_KEY);
    return INVENTORY_PRODUCTS.find(({ key }) => key === stored)?.key ?? 'all';
  } catch {
    return 'all';
  }
}

/** The open tab, also after a restart. */
export function useInventoryTab(): [InventoryTab, (tab: InventoryTab) => void] {
  const [tab, setTab] = useState(loadTab);
  const open = (next: InventoryTab) => {
    setTab(next);
    try {
      localStorage.setItem(STORAGE_KEY, next);
    } catch {
      // The choice holds for as long as the page lives.
    }
  };
  return [tab, open];
}
