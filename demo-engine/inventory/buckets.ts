/*
 * Makes up the details of a storage bucket from its billed size, its name and a source of random
 * numbers. The name picks a use, which sets the storage class, the split over tiers, the object
 * size and how much is read. Object count, traffic and requests are all derived from these, so a
 * row's figures fit together. The stats then add up and group the finished rows.
 */
import { figure } from './figures.ts';
import { distribution, flagged, sumBy, type Product } from './product.ts';
import { sizeOf } from './volumes.ts';

const gigabyte = 1024 ** 3;

/** How a bucket's name tells its use: pictures for everyone, exports now and then, an archive for the auditors. */
const uses = [
  { name: 'archive', storageClass: 'Archive', tiers: [0.04, 0.1, 0.62, 0.24], objectMB: 180, reads: 0.0002 },
  { name: 'exports', storageClass: 'Standard-IA', tiers: [0.35, 0.65, 0, 0], objectMB: 22, reads: 0.04 },
  { name: '', storageClass: 'Standard', tiers: [0.88, 0.12, 0, 0], objectMB: 0.7, reads: 0.5 },
] as const;

export const buckets: Product<'oss'> = {
  key: 'oss',
  path: 'oss',
  field: 'buckets',
  category: 'oss',
  services: ['Amazon S3', 'OSS'],
  describe(resource, random) {
    const { account, item } = resource;
    // The first match wins. The entry with the empty name is part of every name, so it must stay
    // last, and it ensures that something is found.
    const { storageClass, tiers, objectMB, reads } = uses.find(({ name }) => item.resourceName.includes(name))!;
    const storageBytes = sizeOf(resource) * gigabyte;
    // The shares of each use add up to 1. Every tier is rounded by itself, so their sum can be a
    // few bytes off the total.
    const [standardBytes, iaBytes, archiveBytes, coldArchiveBytes] = tiers.map(share =>
      Math.round(storageBytes * share),
    ) as [number, number, number, number];
    // Varies by a fifth either way: 700 MB in objects of 0.7 MB make 800 to 1200 objects.
    const objectCount = Math.round((storageBytes / 1024 ** 2 / objectMB) * (0.8 + random() * 0.4));
    const outBytes = storageBytes * reads * (0.4 + random());
    // A request is taken to carry at most 4 MB, so reading large objects takes several. The 40
    // keeps buckets that are hardly read above zero.
    const requests = outBytes / 1024 ** 2 / Math.min(objectMB, 4) + 40;
    // The number is drawn only for names with media in them, so later draws in this method shift
    // for those.
    const isPublic = item.resourceName.includes('media') && random() < 0.4;
    const onAws = account.data.type === 'AWS';
    // A sum of 2300 gives 100 on average, a maximum of 164.29 and a P95 of 145.
    const daily = (sum: number) => figure(sum / 23, sum / 14, sum);
    return {
      name: item.resourceName,
      nativeId: item.resourceId,
      storageClass,
      acl: isPublic ? 'public-read' : 'private',
      redundancy: onAws || random() < 0.5 ? 'ZRS' : 'LRS',
      versioning: storageClass === 'Standard' && random() < 0.6 ? 'Enabled' : 'Suspended',
      storageBytes,
      objectCount,
      standardBytes,
      iaBytes,
      archiveBytes,
      coldArchiveBytes,
      flags: [...(isPublic ? ['bucketPublic'] : []), ...(reads < 0.001 ? ['bucketCold'] : [])],
      metrics: {
        outBytes: daily(outBytes),
        requests: daily(requests),
        storage: figure(storageBytes / gigabyte, (storageBytes / gigabyte) * 1.02),
        objects: figure(objectCount, objectCount * 1.01),
      },
    };
  },
  columns: {
    storageClass: row => row.storageClass,
    acl: row => row.acl,
    storageBytes: row => row.storageBytes,
    objectCount: row => row.objectCount,
  },
  stats: rows => ({
    totalDiskGB: sumBy(rows, row => row.storageBytes) / gigabyte,
    signals: { idleEipCount: flagged(rows, 'bucketPublic') },
    distribution: {
      storageClass: distribution(rows, row => row.storageClass),
      redundancy: distribution(rows, row => row.redundancy),
    },
  }),
  trends: [
    { id: 'MeteringInternetSend', label: 'resource.ossOutBytes', metric: 'outBytes', unit: 'B' },
    { id: 'TotalRequestCount', label: 'resource.ossRequests', metric: 'requests', unit: '' },
    { id: 'StorageUtilization', label: 'resource.ossStorage', metric: 'storage', unit: 'GB' },
    { id: 'ObjectCount', label: 'resource.ossObjects', metric: 'objects', unit: '' },
  ],
};
