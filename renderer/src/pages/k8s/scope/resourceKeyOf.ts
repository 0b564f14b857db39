import type { K8sBill } from '#page/api/K8sService.ts';

/** The cloud resource behind a cost row; empty where the row has none. Some nodes are known only as instances. */
export const resourceKeyOf = ({ resourceId, nodeInstanceId }: Pick<K8sBill, 'resourceId' | 'nodeInstanceId'>): string =>
  resourceId || nodeInstanceId || '';
