import type { Product } from './product.ts';

export const loadBalancers: Product<'lb'> = {
  key: 'lb',
  path: 'loadbalancers',
  field: 'lbs',
  category: 'lb',
  services: ['Elastic Load Balancing', 'SLB'],
  describe: ({ item }) => ({ name: item.resourceName, nativeId: item.resourceId }),
  stats: () => ({}),
};
