/** The cost brief of one account over a period, and what it is computed from. Optional fields that don't apply are absent. */

export interface OverviewPoint {
  /** A bucket: YYYY-MM-DD or YYYY-MM. */
  ts: string;
  service: string;
  name: string;
  pay: number;
  inv: number;
}

/** One charge item of one resource in one bucket. */
export interface OverviewResourceRow {
  side: 'curr' | 'prev';
  resourceId: string;
  alias?: string;
  service: string;
  serviceName: string;
  region: string;
  chargeItem: string;
  pay: number;
  inv: number;
  usage: { unit: string; qty: number }[];
}

export interface OverviewAnomaly {
  ts: string;
  chargeType: 'onDemand' | 'subscription';
  curr: number;
  expected: number;
  /** Beyond the bound that was left; negative for a fall. */
  excess: number;
}

/** The bill of a whole month, which holds what no single day does. */
export interface OverviewBill {
  pay: number;
  inv: number;
  groups: OverviewPoint[];
  split: OverviewPoint[] | null;
}

export interface OverviewRaw {
  accountId: string;
  period: string;
  kind: string;
  granularity: 'daily' | 'monthly';
  start: string;
  end: string;
  currency: string;
  groupBy: string;
  currBuckets: string[];
  prevBuckets: string[];
  points: OverviewPoint[];
  /** By the chosen grouping; null when that is "service". */
  split: OverviewPoint[] | null;
  bill?: OverviewBill | null;
  /** Nothing is posted for the period yet. */
  noData?: boolean;
  resources: OverviewResourceRow[];
  /** The dearest resources of the period, where they were asked for. */
  briefResources?: OverviewResourceRow[];
  briefResourceCount?: number;
  /** Null: nobody looked for any. */
  anomalies: OverviewAnomaly[] | null;
  yoy: { curr: number; prev: number } | null;
  /** Milliseconds since the epoch. */
  fetchedAt: number;
}

export interface ComparisonWindow {
  /** The data of the period ends before its last bucket. */
  partial: boolean;
  /** "per-bucket": the two sides hold different numbers of buckets, so their averages are compared. */
  mode: 'same-period' | 'per-bucket';
  curr: string[];
  prev: string[];
}

export interface OverviewRow {
  service: string;
  name: string;
  currTotal: number;
  prevTotal: number;
  /** Comparable with `prev`: the sum, or the average of a bucket. */
  curr: number;
  prev: number;
  delta: number;
  deltaPct: number | null;
  share: number | null;
}

export interface OverviewItem {
  resourceId: string;
  resource: string;
  service: string;
  region: string;
  chargeItem: string;
  currTotal: number;
  prevTotal: number;
  curr: number;
  prev: number;
  delta: number;
  deltaPct: number | null;
  usage: { unit: string; curr: number; prev: number; currTotal: number; prevTotal: number }[];
}

export interface OverviewTopResource {
  resourceId: string;
  resource: string;
  service: string;
  region: string;
  amount: number;
  chargeItems: { name: string; amount: number; usage: { unit: string; quantity: number }[] }[];
}

export interface OverviewDriver extends OverviewRow {
  items: OverviewItem[];
}

export interface OverviewAttention extends OverviewRow {
  items: OverviewItem[];
  topResource: { resourceId: string; resource: string; curr: number; prev: number; delta: number } | null;
}

export interface OverviewSeriesPoint {
  currTs: string | null;
  prevTs: string | null;
  curr: number | null;
  prev: number | null;
}

interface OverviewExtreme {
  ts: string;
  v: number;
}

export interface OverviewTotals {
  curr: number;
  prev: number;
  currPer: number | null;
  prevPer: number | null;
  perDeltaPct: number | null;
  delta: number | null;
  deltaPct: number | null;
  /** The whole period before, whatever part of it is compared. */
  prevWhole: number;
  /** What a period will cost is the engine's to say. */
  estimate: null;
  peak: OverviewExtreme | null;
  low: OverviewExtreme | null;
  yoy: { curr: number; prev: number; deltaPct: number | null } | null;
}

export interface OverviewMeta {
  accountId: string;
  period: string;
  kind: string;
  granularity: 'daily' | 'monthly';
  start: string;
  end: string;
  currency: string;
  metric: 'payment' | 'invoice';
  groupBy: string;
  partial: boolean;
  mode: ComparisonWindow['mode'];
  billBasis: boolean;
  /** Nothing is posted for the period yet. */
  noData?: boolean;
  currSpan: [string, string] | null;
  prevSpan: [string, string] | null;
  currBuckets: number;
  prevBuckets: number;
  /** Changes with the input. */
  version: string;
  fetchedAt: number;
}

export interface OverviewOthers {
  count: number;
  curr: number;
  prev: number;
  currTotal: number;
  prevTotal: number;
}

export interface Overview {
  meta: OverviewMeta;
  series: OverviewSeriesPoint[];
  totals: OverviewTotals;
  services: { total_count: number; items: OverviewRow[]; others: OverviewOthers | null };
  topResources: OverviewTopResource[];
  topResourcesScope: string;
  briefResourceCount?: number;
  vtagAssignedTotal?: number;
  drivers: OverviewDriver[];
  attention: OverviewAttention[];
  newItems: OverviewItem[];
  goneItems: OverviewItem[];
  counts: { currResources: number; prevResources: number };
  anomalies: { available: boolean; items: OverviewAnomaly[] };
}
