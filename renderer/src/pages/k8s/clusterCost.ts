import { costSoFar } from '#common/estimates.ts';
import type { K8sCluster } from '#page/api/K8sService.ts';

/** What a cluster has cost in a month. Before its first bill of one that goes on that is no number, and reads "—". */
export const clusterCost = ({ active, isBilled, total: { curr, prev } }: K8sCluster, isOver: boolean): number =>
  isOver || isBilled || active === false ? curr.total : costSoFar(curr.total, prev?.total);
