import type { List } from '#common/billRecords.ts';
import { query } from './engineCalls.ts';

export interface K8sDetectedCluster {
  clusterId: string;
  name: string;
  clusterType: string;
  /** Nodes. */
  size?: number;
  region: string;
  /** Where the engine reads what runs in the cluster. */
  prom?: { source?: string; endpoint?: string; error?: string; hasToken?: boolean } | null;
}

export interface K8sDetection {
  clusters?: List<K8sDetectedCluster>;
  checkedAt?: string;
  /** Why the clusters couldn't be listed. */
  error?: string;
}

export interface PromTest {
  ok: boolean;
  series?: number;
  sample?: List<string>;
  error?: string;
}

const k8s = (accountId: string) => `/v1/qan/prov/account/${accountId}/k8s`;

export const K8sService = {
  detect: (accountId: string) => query<K8sDetection>(`${k8s(accountId)}/detect`, {}),
  /** An empty token stands for the stored one. */
  testProm: (accountId: string, req: { clusterId: string; endpoint: string; token: string }) =>
    query<PromTest>(`${k8s(accountId)}/prom/test`, req),
};
