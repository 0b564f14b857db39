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

export const isBusinessLabel = (key: string) => !SYSTEM_LABEL_KEYS.has(key);
