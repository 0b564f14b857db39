import type { Product } from './product.ts';

export const disks: Product<'disk'> = {
  key: 'disk',
  path: 'disks',
  field: 'disks',
  category: 'block',
  services: ['Amazon EBS'],
  describe: ({ item }) => ({ name: item.resourceName, nativeId: item.resourceId }),
  stats: () => ({}),
};
