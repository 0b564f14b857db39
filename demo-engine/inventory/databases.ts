import type { Product } from './product.ts';

export const databases: Product<'rds'> = {
  key: 'rds',
  path: 'databases',
  field: 'databases',
  category: 'db',
  services: ['Amazon RDS', 'RDS'],
  describe: ({ item }) => ({ name: item.resourceName, nativeId: item.resourceId }),
  stats: () => ({}),
};
