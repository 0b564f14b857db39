import type { Product } from './product.ts';

export const natGateways: Product<'nat'> = {
  key: 'nat',
  path: 'nats',
  field: 'nats',
  category: 'nat',
  services: ['Amazon VPC'],
  describe: ({ item }) => ({ name: item.resourceName, nativeId: item.resourceId }),
  stats: () => ({}),
};
