import type { InventoryProduct } from '#common/inventoryRecords.ts';
import type { BilledResource } from './billedResources.ts';
import { buckets } from './buckets.ts';
import { databases } from './databases.ts';
import { disks } from './disks.ts';
import { elasticIps } from './elasticIps.ts';
import { loadBalancers } from './loadBalancers.ts';
import { natGateways } from './natGateways.ts';
import { resourcesIn, type Product } from './product.ts';
import { servers } from './servers.ts';

/** The functions of one product are only ever given its own rows. */
export const products = [
  servers,
  disks,
  buckets,
  databases,
  loadBalancers,
  elasticIps,
  natGateways,
] as unknown as readonly Product<InventoryProduct>[];

/** How many resources the lists of all products have, by account. */
export function countByAccount(all: readonly BilledResource[]): Map<string, number> {
  const rows = products.flatMap(product => resourcesIn(product, all).map(({ row }) => row));
  return new Map([...Map.groupBy(rows, row => row.accountId)].map(([id, own]) => [id, own.length]));
}
