import type { InventoryProduct } from '#common/inventoryRecords.ts';
import { buckets } from './buckets.ts';
import { databases } from './databases.ts';
import { disks } from './disks.ts';
import { elasticIps } from './elasticIps.ts';
import { loadBalancers } from './loadBalancers.ts';
import { natGateways } from './natGateways.ts';
import type { Product } from './product.ts';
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
