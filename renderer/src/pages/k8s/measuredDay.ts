import { fmt } from '#common/period.ts';
import type { K8sCluster } from '#page/api/K8sService.ts';

/** The day of a cluster's snapshot, which is always the last one: to be named where the time in view, or the cluster, is over. */
export const measuredDay = (cluster: K8sCluster | undefined, isOver: boolean): string | undefined =>
  (isOver || cluster?.active === false) && cluster?.stats && cluster.lastSyncedAt
    ? fmt(new Date(cluster.lastSyncedAt))
    : undefined;
