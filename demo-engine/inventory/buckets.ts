import type { Product } from './product.ts';

export const buckets: Product<'oss'> = {
  key: 'oss',
  path: 'oss',
  field: 'buckets',
  category: 'oss',
  services: ['Amazon S3', 'OSS'],
  describe: ({ item }) => ({ name: item.resourceName, nativeId: item.resourceId }),
  stats: () => ({}),
};
