import { fmt } from '#common/period.ts';
import type { K8sCluster } from '#page/api/K8sService.ts';

/** The day of a cluster's snapshot, to be named in views of a time that is over: it is always the last one. */
export const measuredDay = (cluster: K8sCluster | undefined, isOver: boolean): string | undefined =>
  isOver && cluster?.stats && cluster.lastSyncedAt ? fmt(new Date(cluster.lastSyncedAt)) : undefined;
