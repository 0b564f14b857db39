// The Kubernetes clusters of the sample company: which of an account's resources they consist of, and who works there.

/** Days count back from the one on which the sample company was made. */
export type Member = {
  service: string;
  /** "{n}" counts from `first`, which is 1 unless given. */
  name: string;
  first?: number;
  count?: number;
  since?: number;
  until?: number;
  /** Whose the resource is; nodes are everybody's. */
  workload?: string;
};

export type Workload = {
  namespace: string;
  kind: string;
  name: string;
  /** Its part of what the nodes are used for, compared with the others. */
  weight: number;
  labels?: Record<string, string>;
};

export type SampleCluster = {
  id: string;
  accountId: string;
  name: string;
  type: string;
  version: string;
  region: string;
  /** The monitoring that was found for it, if any. */
  monitoring?: string;
  /** So many days back; only history is left. */
  deleted?: number;
  /** Parts of what the nodes offer; none when nobody has measured yet. */
  load?: { cpu: Load; memory: Load };
  members: Member[];
  workloads: Workload[];
};

type Load = { requested: number; used: number };

const deployment = (
  namespace: string,
  name: string,
  weight: number,
  labels: Record<string, string> = {},
): Workload => ({
  namespace,
  kind: 'Deployment',
  name,
  weight,
  // Every pod of a deployment has the hash of its template.
  labels: { app: name, ...labels, 'pod-template-hash': `${name.length}f${weight}c9d7b` },
});

const system = (namespace: string, kind: string, name: string, weight: number): Workload => ({
  namespace,
  kind,
  name,
  weight,
  labels: { app: name, tier: 'platform' },
});

const shopTeam = { team: 'web-shop', tier: 'frontend' };
const paymentsTeam = { team: 'payments', tier: 'backend' };
const dataTeam = { team: 'data', tier: 'batch' };

const shopWorkloads = [
  deployment('storefront', 'storefront-web', 26, shopTeam),
  deployment('storefront', 'storefront-ssr', 11, shopTeam),
  // Nobody has labelled it.
  deployment('storefront', 'image-resizer', 4),
  deployment('checkout', 'checkout-api', 19, paymentsTeam),
  deployment('checkout', 'cart', 9, paymentsTeam),
  deployment('search', 'search-api', 13, shopTeam),
  { ...deployment('search', 'indexer', 6, dataTeam), kind: 'StatefulSet' },
  deployment('payments', 'payment-gateway', 8, paymentsTeam),
  system('monitoring', 'StatefulSet', 'prometheus', 5),
  system('kube-system', 'DaemonSet', 'logtail-ds', 2),
  system('kube-system', 'Deployment', 'coredns', 1),
  system('ingress-nginx', 'Deployment', 'ingress-controller', 2),
];

export const sampleClusters: SampleCluster[] = [
  {
    id: 'c3f5a1d09e',
    accountId: 'acc-ali-china',
    name: 'shop-production',
    type: 'ManagedKubernetes',
    version: '1.34.1',
    region: 'cn-shanghai',
    monitoring: 'https://cn-shanghai.arms.aliyuncs.com:9443/api/v1/prometheus/c3f5a1d09e',
    load: { cpu: { requested: 0.79, used: 0.57 }, memory: { requested: 0.83, used: 0.64 } },
    members: [
      { service: 'ECS', name: 'shop-cn-burst-{n}', count: 10 },
      // Taken over from the old cluster.
      { service: 'ECS', name: 'shop-cn-burst-{n}', first: 19, count: 4, since: 9 },
      { service: 'ACK', name: 'shop-1' },
      { service: 'SLB', name: 'shop-1', workload: 'storefront-web' },
      { service: 'SLB', name: 'shop-2', workload: 'checkout-api' },
      { service: 'SLB', name: 'shop-3', workload: 'ingress-controller' },
      { service: 'SLS', name: 'shop-logs-1', workload: 'storefront-web' },
      { service: 'SLS', name: 'shop-logs-2', workload: 'logtail-ds' },
    ],
    workloads: shopWorkloads,
  },
  {
    id: 'cb81f20c4a',
    accountId: 'acc-ali-china',
    name: 'warehouse',
    type: 'ManagedKubernetes',
    version: '1.33.5',
    region: 'cn-shanghai',
    load: { cpu: { requested: 0.56, used: 0.24 }, memory: { requested: 0.64, used: 0.4 } },
    members: [
      { service: 'ECS', name: 'wms-{n}', count: 6 },
      { service: 'ACK', name: 'shop-2' },
      { service: 'EIP', name: 'warehouse-link-{n}', count: 3, workload: 'scanner-gateway' },
      { service: 'SLB', name: 'shop-4', workload: 'wms-api' },
    ],
    workloads: [
      deployment('wms', 'wms-api', 12, { team: 'logistics', tier: 'backend' }),
      deployment('wms', 'picking', 7, { team: 'logistics', tier: 'backend' }),
      deployment('scanners', 'scanner-gateway', 5, { team: 'logistics', tier: 'edge' }),
      deployment('labels', 'label-printer', 2),
      system('kube-system', 'DaemonSet', 'logtail-ds', 1),
    ],
  },
  {
    id: 'c90d27ae16',
    accountId: 'acc-ali-china',
    name: 'data-batch',
    type: 'ManagedKubernetes',
    version: '1.34.1',
    region: 'cn-shanghai',
    monitoring: 'https://cn-shanghai.arms.aliyuncs.com:9443/api/v1/prometheus/c90d27ae16',
    load: { cpu: { requested: 0.94, used: 0.86 }, memory: { requested: 0.91, used: 0.76 } },
    members: [
      { service: 'ECS', name: 'shop-cn-burst-{n}', first: 11, count: 4 },
      { service: 'ACK', name: 'shop-3' },
    ],
    workloads: [
      { ...deployment('recommendations', 'train-ranking', 14, dataTeam), kind: 'CronJob' },
      deployment('recommendations', 'feature-store', 9, dataTeam),
      { ...deployment('reports', 'nightly-sales', 6, dataTeam), kind: 'CronJob' },
      system('kube-system', 'DaemonSet', 'logtail-ds', 1),
    ],
  },
  {
    // Registered from outside, nameless and never measured.
    id: 'c77e02bb51',
    accountId: 'acc-ali-china',
    name: '',
    type: 'ExternalKubernetes',
    version: '1.35.0',
    region: 'cn-beijing',
    members: [
      { service: 'ECS', name: 'shop-cn-burst-{n}', first: 15, count: 2 },
      { service: 'SLS', name: 'shop-logs-3', workload: 'preview' },
    ],
    workloads: [
      deployment('previews', 'preview', 5, shopTeam),
      deployment('previews', 'preview-data', 3),
      system('kube-system', 'Deployment', 'coredns', 1),
    ],
  },
  {
    id: 'c61c8d2f70',
    accountId: 'acc-ali-china',
    name: 'shop-2025',
    type: 'ManagedKubernetes',
    version: '1.30.6',
    region: 'cn-shanghai',
    deleted: 10,
    load: { cpu: { requested: 0.4, used: 0.12 }, memory: { requested: 0.42, used: 0.2 } },
    members: [{ service: 'ECS', name: 'shop-cn-burst-{n}', first: 19, count: 4, until: 10 }],
    workloads: shopWorkloads.filter(({ namespace }) => ['storefront', 'kube-system'].includes(namespace)),
  },
];
