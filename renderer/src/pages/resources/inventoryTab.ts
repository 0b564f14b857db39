/*
 * Keeps the open inventory tab in React state and writes each change to the remembered settings,
 * from which the next start reads it back.
 */
import { useState } from 'react';
import type { InventoryProduct } from '#common/inventoryRecords.ts';
import { recall, remember } from '#page/config/remembered.ts';
import { INVENTORY_PRODUCTS } from './inventoryProducts.ts';

/** "all" is the overview. */
export type InventoryTab = 'all' | InventoryProduct;

const STORAGE_KEY = 'resources:activeTab';

/**
 * A stored key that matches no product, or none at all, opens "all".
 */
function loadTab(): InventoryTab {
  const stored = recall(STORAGE_KEY);
  return INVENTORY_PRODUCTS.find(({ key }) => key === stored)?.key ?? 'all';
}

/** The open tab, also after a restart. */
export function useInventoryTab(): [InventoryTab, (tab: InventoryTab) => void] {
  // Passed as a function, so React reads the stored value only for the initial state.
  const [tab, setTab] = useState(loadTab);
  const open = (next: InventoryTab) => {
    setTab(next);
    remember(STORAGE_KEY, next);
  };
  return [tab, open];
}
