/*
 * Lists the inventory's products and the groups they belong to, as plain read-only data. A product
 * refers to its group by key, and one group can hold several: disk and oss both sit in storage.
 */
import { Database, Globe, HardDrive, type LucideIcon, Network, Package, Router, Scale, Server } from 'lucide-react';
import type { InventoryProduct } from '#common/inventoryRecords.ts';

/**
 * Typing both lists with this union makes the compiler reject a product whose group is misspelt.
 */
type GroupKey = 'compute' | 'storage' | 'database' | 'network';

/**
 * The label keys carry their namespace, so they can be translated whatever namespace the caller
 * has loaded as its default.
 */
export const INVENTORY_GROUPS: readonly { key: GroupKey; labelKey: string; icon: LucideIcon }[] = [
  { key: 'compute', labelKey: 'resource:group.compute', icon: Server },
  { key: 'storage', labelKey: 'resource:group.storage', icon: HardDrive },
  { key: 'database', labelKey: 'resource:group.database', icon: Database },
  { key: 'network', labelKey: 'resource:group.network', icon: Network },
];

/**
 * The key and the category often differ: disk has the category block, and eip has net.
 */
export interface ProductEntry {
  /**
   * Also the value by which the remembered tab is found again.
   */
  key: InventoryProduct;
  group: GroupKey;
  /** The engine's name for it in the summary. */
  category: string;
  labelKey: string;
  icon: LucideIcon;
}

/** In the order of the tabs, the picker and the cards. */
export const INVENTORY_PRODUCTS: readonly ProductEntry[] = [
  { key: 'server', group: 'compute', category: 'compute', labelKey: 'resource:product.server', icon: Server },
  { key: 'disk', group: 'storage', category: 'block', labelKey: 'resource:product.disk', icon: HardDrive },
  { key: 'oss', group: 'storage', category: 'oss', labelKey: 'resource:product.oss', icon: Package },
  { key: 'rds', group: 'database', category: 'db', labelKey: 'resource:product.rds', icon: Database },
  { key: 'lb', group: 'network', category: 'lb', labelKey: 'resource:product.lb', icon: Scale },
  { key: 'eip', group: 'network', category: 'net', labelKey: 'resource:product.eip', icon: Globe },
  { key: 'nat', group: 'network', category: 'nat', labelKey: 'resource:product.nat', icon: Router },
];
