import { pathTo } from '#common/pathTo.ts';
import type { Amount, Dimension, Granularity, List, RBill } from '#common/billRecords.ts';
import { filled, query } from './engineCalls.ts';
import { k8sBillsOfSpan, monthlyTrend } from './k8sSpans.ts';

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

/** What a cluster's nodes have, offer to pods, keep reserved and really use: cores, and bytes of memory. */
export interface K8sEfficiency {
  nodes: number;
  cpuCapacity: number;
  cpuAllocatable: number;
  cpuRequest: number;
  cpuUsage: number;
  memCapacity: number;
  memAllocatable: number;
  memRequest: number;
  memUsage: number;
}

export interface K8sUtilization {
  cpuUtil?: List<{ v: number }>;
  memUtil?: List<{ v: number }>;
}

/** One cluster with its cost of a month. */
export interface K8sCluster {
  clusterId: string;
  clusterName: string;
  clusterType?: string;
  version?: string;
  accountId: string;
  accountName?: string;
  accountType?: string;
  currency?: string;
  namespaceCount: number;
  /** False: it has been deleted, only its history is left. */
  active?: boolean;
  lastSyncedAt?: string;
  total: { curr: Amount; prev?: Amount | null };
  /** The part of the month's cost that pays for spare capacity. */
  idle: Amount;
  /** Absent until the cluster was first looked at. */
  stats?: (K8sEfficiency & K8sUtilization) | null;
}

/** What one workload, or the spare capacity, bears of one cloud resource in a day or month. */
export interface K8sBill {
  clusterId: string;
  /** "__shared__" for what all namespaces share. */
  namespace: string;
  workloadKind: string;
  workload: string;
  category: string;
  /** Code of the cloud product. */
  product: string;
  /** Empty for some nodes, which `nodeInstanceId` names then. */
  resourceId: string;
  nodeInstanceId: string;
  isIdle: boolean;
  labels?: Record<string, string> | null;
  dims?: List<{ key: string; name: string; code: string }>;
  timestamp: string;
  granularity: Granularity;
  price: Amount;
  invoice: { curr: Amount; prev?: Amount | null };
  coupon: Amount;
  payment: { curr: Amount; prev?: Amount | null };
}

export interface K8sTrendPoint {
  timestamp: string;
  /** Payable; `idle` is its part for spare capacity. */
  total: number;
  idle: number;
  invoice: number;
  /** List price. */
  gross: number;
  coupon: number;
}

export interface K8sGroupedTrendPoint {
  timestamp: string;
  /** Namespace, product code or label value; "__idle__" for spare capacity, "__nolabel__" without the label. */
  groupKey: string;
  /** The namespace of a product, else the product code; "__idle__" for spare capacity. */
  subKey: string;
  total: number;
  invoice: number;
}

/** One month's bill of a cloud resource, with all that it costs, whoever uses it. */
export type K8sResourceBill = RBill & {
  resourceId: string;
  serviceCode?: string;
  chargeType?: string;
  dimList?: List<Dimension>;
};

export type K8sGroupBy = 'namespace' | 'product' | 'label';

/** Days; the monthly parts of a longer trend are asked for by months. */
export interface K8sSpan {
  granularity: Granularity;
  from: string;
  to: string;
}

interface K8sClusterRequest {
  clusterId: string;
  toCurrency: string;
}

export type K8sBillsRequest = K8sClusterRequest & ({ month: string } | K8sSpan);
export type K8sTrendRequest = K8sClusterRequest & K8sSpan;
export type K8sGroupedTrendRequest = K8sTrendRequest & { groupBy: K8sGroupBy; labelKey: string };

const UTILIZATION = { cpuUtil: [{ v: 0 }], memUtil: [{ v: 0 }] };
const EFFICIENCY = {
  nodes: 0,
  cpuCapacity: 0,
  cpuAllocatable: 0,
  cpuRequest: 0,
  cpuUsage: 0,
  memCapacity: 0,
  memAllocatable: 0,
  memRequest: 0,
  memUsage: 0,
};
const EMPTY_CLUSTERS = { clusters: [{ namespaceCount: 0, stats: { ...EFFICIENCY, ...UTILIZATION } }] };

const k8s = (accountId: string) => pathTo`/v1/qan/prov/account/${accountId}/k8s`;

/** A call whose question and answer only the engine knows more about. */
const ask = (path: string) => (accountId: string, req: object) => query(`${k8s(accountId)}/${path}`, req);

/** Clusters are read as oneself, never under a grant. */
export const K8sService = {
  detect: (accountId: string) => query<K8sDetection>(`${k8s(accountId)}/detect`, {}),
  /** An empty token stands for the stored one. */
  testProm: (accountId: string, req: { clusterId: string; endpoint: string; token: string }) =>
    query<PromTest>(`${k8s(accountId)}/prom/test`, req),
  listClusters: (accountId: string, month: string, toCurrency: string) =>
    filled(query<{ clusters?: List<K8sCluster> }>(`${k8s(accountId)}/clusters`, { month, toCurrency }), EMPTY_CLUSTERS),
  /** Of all the user's accounts. */
  listAllClusters: (month: string, toCurrency: string) =>
    filled(query<{ clusters?: List<K8sCluster> }>('/v1/qan/prov/k8s/clusters', { month, toCurrency }), EMPTY_CLUSTERS),
  listNamespaces: (accountId: string, month: string, clusterId: string, toCurrency: string) =>
    query(`${k8s(accountId)}/namespaces`, { month, clusterId, toCurrency }),
  listBills: (accountId: string, req: K8sBillsRequest) =>
    k8sBillsOfSpan(req, part => query<{ bills?: List<K8sBill> }>(`${k8s(accountId)}/bills`, part)),
  listTrend: (accountId: string, req: K8sTrendRequest) =>
    monthlyTrend(
      req,
      part => query<{ trend?: List<K8sTrendPoint> }>(`${k8s(accountId)}/trend`, part),
      ({ timestamp }) => timestamp,
      ['total', 'idle', 'invoice', 'gross', 'coupon'],
    ),
  listTrendGrouped: (accountId: string, req: K8sGroupedTrendRequest) =>
    monthlyTrend(
      req,
      part => query<{ trend?: List<K8sGroupedTrendPoint> }>(`${k8s(accountId)}/trend-grouped`, part),
      ({ timestamp, groupKey, subKey }) => `${timestamp}|${groupKey}|${subKey}`,
      ['total', 'invoice'],
    ),
  listChargeItems: ask('charge-items'),
  listRBills: (accountId: string, req: { month: string; resourceIds: string[]; toCurrency: string }) =>
    query<{ rbills?: List<K8sResourceBill> }>(`${k8s(accountId)}/rbills`, req),
  listNodes: ask('topology/nodes'),
  listTopologyNamespaces: ask('topology/namespaces'),
  listServices: ask('topology/services'),
  listWorkloads: ask('topology/workloads'),
  listPods: ask('topology/pods'),
  getWorkloadMetrics: ask('workload/metrics'),
  getPodDetail: ask('pod/detail'),
  getResourceInfo: ask('resource/info'),
  getClusterUtilization: (accountId: string, req: { clusterId: string; hours: number }) =>
    filled(query<{ utilization?: K8sUtilization | null }>(`${k8s(accountId)}/cluster/utilization`, req), {
      utilization: UTILIZATION,
    }),
  getClusterEfficiency: (accountId: string, req: { clusterId: string; month: string }) =>
    filled(query<{ efficiency?: K8sEfficiency | null }>(`${k8s(accountId)}/cluster/efficiency`, req), {
      efficiency: EFFICIENCY,
    }),
};
