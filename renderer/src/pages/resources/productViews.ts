/*
 * Connects each product key to the statistics and table components that display it. The components
 * share two props contracts, so code holding only a product key can render either one without
 * knowing the product.
 */
import type { ComponentType } from 'react';
import type { InventoryProduct } from '#common/inventoryRecords.ts';
import { InventoryOssStats } from './buckets/InventoryOssStats.tsx';
import { InventoryOssTable } from './buckets/InventoryOssTable.tsx';
import { InventoryDatabaseStats } from './databases/InventoryDatabaseStats.tsx';
import { InventoryDatabaseTable } from './databases/InventoryDatabaseTable.tsx';
import { InventoryDiskStats } from './disks/InventoryDiskStats.tsx';
import { InventoryDiskTable } from './disks/InventoryDiskTable.tsx';
import { InventoryEipStats } from './elasticIps/InventoryEipStats.tsx';
import { InventoryEipTable } from './elasticIps/InventoryEipTable.tsx';
import { InventoryLbStats } from './loadBalancers/InventoryLbStats.tsx';
import { InventoryLbTable } from './loadBalancers/InventoryLbTable.tsx';
import { InventoryNatStats } from './natGateways/InventoryNatStats.tsx';
import { InventoryNatTable } from './natGateways/InventoryNatTable.tsx';
import { InventoryServerStats } from './servers/InventoryServerStats.tsx';
import { InventoryServerTable } from './servers/InventoryServerTable.tsx';
import type { ProductStatsProps, ProductTableProps } from './workspace/productContracts.ts';

/**
 * Both parts are required: a product cannot be registered with a table but no statistics, or the
 * other way round.
 */
export interface ProductView {
  Stats: ComponentType<ProductStatsProps>;
  Table: ComponentType<ProductTableProps>;
}

/**
 * `Record` over `InventoryProduct` makes the list complete by type: a new product key fails type
 * checking until it has an entry here. The entries hold component references, not elements, so
 * nothing renders until a caller uses them.
 */
export const PRODUCT_VIEWS: Record<InventoryProduct, ProductView> = {
  server: { Stats: InventoryServerStats, Table: InventoryServerTable },
  disk: { Stats: InventoryDiskStats, Table: InventoryDiskTable },
  oss: { Stats: InventoryOssStats, Table: InventoryOssTable },
  rds: { Stats: InventoryDatabaseStats, Table: InventoryDatabaseTable },
  lb: { Stats: InventoryLbStats, Table: InventoryLbTable },
  eip: { Stats: InventoryEipStats, Table: InventoryEipTable },
  nat: { Stats: InventoryNatStats, Table: InventoryNatTable },
};
