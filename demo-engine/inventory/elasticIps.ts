import type { Product } from './product.ts';

export const elasticIps: Product<'eip'> = {
  key: 'eip',
  path: 'eips',
  field: 'eips',
  category: 'net',
  services: ['EIP'],
  describe: ({ item }) => ({ name: item.resourceName, nativeId: item.resourceId }),
  stats: () => ({}),
};
