import { fmt } from '#common/period.ts';
import type { K8sCluster } from '#page/api/K8sService.ts';

const lastDay = ({ lastSyncedAt }: K8sCluster) => (lastSyncedAt ? fmt(new Date(lastSyncedAt)) : '');

/** The day of a cluster's snapshot, which is always the last one: to be named where the time in view, or the cluster, is over. */
export const measuredDay = (cluster: K8sCluster | undefined, isOver: boolean): string | undefined =>
  (cluster && (isOver || cluster.active === false) && lastDay(cluster)) || undefined;

/** The last day of a cluster that was deleted, "" where nobody knows it; undefined of one that goes on. */
export const endOf = (cluster: K8sCluster | undefined): string | undefined =>
  cluster?.active === false ? lastDay(cluster) : undefined;
