import type { K8sBill } from '#page/api/K8sService.ts';

/** Kubernetes and its controllers put these on pods; they say nothing about whose cost it is. */
const SYSTEM_LABEL_KEYS = new Set([
  'pod-template-hash',
  'controller-revision-hash',
  'controller-uid',
  'job-name',
  'batch.kubernetes.io/job-name',
  'batch.kubernetes.io/controller-uid',
  'statefulset.kubernetes.io/pod-name',
  'apps.kubernetes.io/pod-index',
]);

/** The labels by which some cost rows can be grouped. */
export function labelKeysOf(bills: readonly K8sBill[]): string[] {
  const keys = new Set<string>();
  for (const { labels } of bills) for (const key in labels) keys.add(key);
  return [...keys].filter(key => !SYSTEM_LABEL_KEYS.has(key)).sort();
}
