import type { List } from './billRecords.ts';

/** What runs in the cloud accounts, as the engine has listed it, sorted into seven products. */
export type InventoryProduct = 'server' | 'disk' | 'oss' | 'rds' | 'lb' | 'eip' | 'nat';

/** One figure of a resource over the engine's latest window. */
export interface UtilMetric {
  /** Without data the other fields mean nothing. */
  available: boolean;
  avg: number;
  p95?: number;
  max?: number;
  /** Of traffic and requests. */
  sum?: number;
}

export interface InventoryTag {
  key: string;
  value: string;
}

/** What the rows of all products have. Texts may be empty or missing. */
export interface InventoryResource {
  /** The row's own; `mrn` is the resource's in bills and metric series. */
  id: string;
  mrn?: string;
  provider: string;
  accountId: string;
  accountName?: string;
  regionName?: string;
  regionCode?: string;
  zone?: string;
  /** The provider's name for this type of resource. */
  nativeType?: string;
  groupId?: string;
  groupName?: string;
  status?: string;
  /** It counts as running. */
  active?: boolean;
  chargeType?: string;
  tags?: List<InventoryTag>;
  flags?: List<string>;
  metrics?: Record<string, UtilMetric> | null;
  /** Payable for the current month; null while its account has no bill of it. */
  monthPayment?: number | null;
  currency?: string;
}

export interface InventoryServer extends InventoryResource {
  resourceId: string;
  alias?: string;
  instanceTypeCode?: string;
  os?: string;
  cpuCores?: number;
  memGB?: number;
  totalDiskGB?: number;
  systemDiskGB?: number;
  dataDiskGB?: number;
  /** 0 without a cap. */
  bandwidthOutMbps?: number;
  publicIp?: string;
}

interface NamedResource extends InventoryResource {
  name?: string;
  /** The provider's id. */
  nativeId: string;
}

export interface InventoryDisk extends NamedResource {
  category?: string;
  sizeGB?: number;
  /** What the disk can do at most; 0 when unknown. */
  iops?: number;
  /** Empty for an orphan. */
  attachedTo?: string;
}

export interface InventoryBucket extends NamedResource {
  storageClass?: string;
  acl?: string;
  redundancy?: string;
  versioning?: string;
  storageBytes?: number;
  objectCount?: number;
  standardBytes?: number;
  iaBytes?: number;
  archiveBytes?: number;
  coldArchiveBytes?: number;
}

export interface InventoryDatabase extends NamedResource {
  engine?: string;
  engineVersion?: string;
  cpuCores?: number;
  memGB?: number;
  class?: string;
  storageGB?: number;
  storageType?: string;
  category?: string;
}

export interface InventoryLoadBalancer extends NamedResource {
  /** "clb", "alb", "nlb" or another. */
  lbType?: string;
  address?: string;
  /** "internet", else inside the cloud. */
  addressType?: string;
  spec?: string;
  vpcId?: string;
  backendTotal?: number;
  backendAvailable?: number;
}

export interface InventoryElasticIp extends NamedResource {
  publicIp?: string;
  /** Empty while idle. */
  attachedTo?: string;
  bandwidthMbps?: number;
}

export interface InventoryNatGateway extends NamedResource {
  natType?: string;
  networkType?: string;
  vpcId?: string;
  boundEipNum?: number;
}

export interface InventoryRows {
  server: InventoryServer;
  disk: InventoryDisk;
  oss: InventoryBucket;
  rds: InventoryDatabase;
  lb: InventoryLoadBalancer;
  eip: InventoryElasticIp;
  nat: InventoryNatGateway;
}

export interface InventoryListRequest {
  /** Pages count from 1. */
  paginator: { page: number; pageSize: number };
  sort?: { column: string; desc: boolean };
  globalFilter: string;
  columnFilters: { id: string; value: string[] }[];
}

export interface InventorySummaryItem {
  /** The engine's name for a product: "compute", "block", "oss", "db", "lb", "net" or "nat". */
  category: string;
  count: number;
  activeCount: number;
  cost: number;
  costPrev: number;
  currency?: string;
  cpuCores?: number;
  memGB?: number;
  storageGB?: number;
}

/** How many resources a signal was found on, and how many could have it. */
export interface InventorySignals {
  lowCpuCount?: number;
  cpuMetricCount?: number;
  highMemCount?: number;
  memMetricCount?: number;
  storageHighCount?: number;
  stoppedCount?: number;
  orphanDiskCount?: number;
  /** The product's own count: idle addresses, public buckets or idle gateways. */
  idleEipCount?: number;
}

export interface DistributionEntry {
  label: string;
  value: number;
}

export interface UtilPoint {
  name: string;
  cpu: number;
  mem: number;
}

export interface InventoryStats {
  total: number;
  running: number;
  /** Payable for this month and the last. */
  cost: number;
  costPrev: number;
  currency?: string;
  cpuCores?: number;
  memGB?: number;
  totalDiskGB?: number;
  /** P95, in percent. */
  avgCpu?: number;
  avgMem?: number;
  signals?: InventorySignals | null;
  /** How many resources have each value of a dimension. */
  distribution?: Record<string, List<DistributionEntry>> | null;
  scatter?: List<UtilPoint>;
  cpuBands?: List<DistributionEntry>;
  memBands?: List<DistributionEntry>;
}

export interface ResourceChargeItem {
  code: string;
  name?: string;
  payment?: number;
  /** Before discounts and coupons. */
  invoice?: number;
  coupon?: number;
  /** The share of the list price that is paid; 1 without a discount. */
  discountRate?: number;
}

export interface ResourceCost {
  /** The engine has a bill for it. */
  available: boolean;
  payment?: number;
  chargeItems?: List<ResourceChargeItem>;
}

/** A metric that can be charted. */
export interface TrendMetricRef {
  id: string;
  /** Like "resource.ossOutBytes". */
  label: string;
}

export interface ServerDiskDetail {
  diskId: string;
  isSystem?: boolean;
  sizeGB?: number;
  category?: string;
  iops?: number;
  cost?: ResourceCost;
}

export interface InventoryDetail {
  accountId?: string;
  mrn?: string;
  /** Empty: the row's. */
  currency?: string;
  /** Missing: the row's. */
  metrics?: Record<string, UtilMetric> | null;
  /** Of all products but servers, whose cost comes in parts. */
  cost?: ResourceCost;
  trendMetrics?: List<TrendMetricRef>;
  /** Of servers and databases, by a short name like "cpu". */
  trendMetricIds?: Record<string, string> | null;

  totalCost?: ResourceCost;
  computeCost?: ResourceCost;
  diskCost?: ResourceCost;
  netCost?: ResourceCost;
  disks?: List<ServerDiskDetail>;
  eips?: List<{ ipAddress: string; bandwidthMbps?: number; chargeType?: string }>;
  hasEip?: boolean;
  publicIp?: string;
  netChargeType?: string;

  backendTotal?: number;
  backendAvailable?: number;
}

export interface MetricSeriesRequest {
  mrn: string;
  /** The metric's. */
  id: string;
  /** Days, both included. */
  timePeriod: { start: string; end: string };
}

export interface MetricSeries {
  unit?: string;
  metricsList?: List<{ timestamps?: List<string>; values?: List<number | null> }>;
}
