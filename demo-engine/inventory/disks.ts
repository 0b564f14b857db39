/*
 * Lists the volumes found on the bills as disks. Each gets its type and speed from its size and
 * provider, and its status from whether a server is attached. One without a server is flagged as
 * orphaned, which the stats count.
 */
import type { BilledResource } from './billedResources.ts';
import { distribution, flagged, sumBy, type Product } from './product.ts';
import { sizeOf, volumesIn } from './volumes.ts';

export const disks: Product<'disk'> = {
  key: 'disk',
  path: 'disks',
  field: 'disks',
  category: 'block',
  services: [],
  resources: volumesIn,
  describe: diskOf,
  columns: {
    spec: row => row.sizeGB,
  },
  stats: rows => ({
    totalDiskGB: sumBy(rows, row => row.sizeGB),
    signals: { orphanDiskCount: flagged(rows, 'orphanDisk') },
    distribution: {
      category: distribution(rows, row => row.category),
      status: distribution(rows, row => row.status),
    },
  }),
};

export function diskOf(resource: BilledResource) {
  const { account, item, attached = [] } = resource;
  const onAws = account.data.type === 'AWS';
  const server = attached[0]?.item;
  const sizeGB = sizeOf(resource);
  // Outside AWS, 200 GB make a cloud_essd with 1800 + 50 * 200 = 11,800 IOPS. The cap is reached
  // at 964 GB.
  return {
    name: item.resourceName,
    nativeId: item.resourceId,
    category: onAws ? 'gp3' : sizeGB > 160 ? 'cloud_essd' : 'cloud_efficiency',
    sizeGB,
    iops: onAws ? 3000 : Math.min(1800 + 50 * sizeGB, 50_000),
    attachedTo: server?.resourceName ?? '',
    status: server ? 'InUse' : 'Available',
    active: Boolean(server),
    flags: server ? [] : ['orphanDisk'],
  };
}
