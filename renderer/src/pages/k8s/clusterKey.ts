import type { K8sCluster } from '#page/api/K8sService.ts';

/** Tells clusters apart: the same one is listed once for each account that leads to it. */
export const clusterKey = ({ accountId, clusterId }: K8sCluster) => `${accountId} ${clusterId}`;
