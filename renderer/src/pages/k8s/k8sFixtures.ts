import { money } from '#common/billFixtures.ts';
import type { K8sBill } from '#page/api/K8sService.ts';

/** A cost row of a test. */
export const k8sRow = ({ payment, ...row }: Partial<Omit<K8sBill, 'payment'>> & { payment: number }): K8sBill => ({
  clusterId: 'c-1',
  namespace: 'shop',
  workloadKind: 'Deployment',
  workload: 'web',
  category: 'workload',
  product: 'ecs',
  resourceId: 'i-1',
  nodeInstanceId: '',
  isIdle: false,
  timestamp: '2026-11',
  granularity: 'monthly',
  ...money(payment),
  ...row,
});
