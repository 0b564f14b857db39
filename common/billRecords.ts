/**
 * The records of the engine's bills. The engine writes an empty list as null or leaves it out, hence `List`.
 * Months are YYYY-MM, days YYYY-MM-DD; both ends of a period belong to it.
 *
 * The letter before "Bill" says whose bill it is:
 *   A  one cloud account
 *   P  all accounts together
 *   D  an organisation
 *   U  a cost centre
 *   R  a resource
 * "VIzoze" in the engine's names means several A.
 */

export type List<T> = T[] | null;

export type Granularity = 'monthly' | 'daily';

/** The two amounts of a bill that a view can show. */
export type Metric = 'payment' | 'invoice';

export interface Amount {
  total: number;
  onDemand: number;
  subscription: number;
  /** The amount was set by hand. */
  overridden: boolean;
}

export interface InvoiceAmounts {
  curr: Amount;
  prev: Amount;
  est: Amount;
}

export interface PaymentAmounts {
  curr: Amount;
  prev: Amount;
  est?: Amount;
}

export interface DiscountAmounts {
  curr: Amount;
  prev: Amount;
}

/** The amounts that every bill, account, group and row carries, in the record's currency. */
export interface BillMoney {
  /** List price. */
  price: Amount;
  coupon: Amount;
  arrears: Amount;
  invoice: InvoiceAmounts;
  payment: PaymentAmounts;
  discount: DiscountAmounts;
}

/** The money alone, as a sum over several records. */
export interface BillSum extends BillMoney {
  timestamp: string;
  granularity: string;
  currency: string;
}

export interface TimePeriod {
  start: string;
  end: string;
}

export interface GroupKey {
  key: string;
  desc: string;
  /** What views call it, where they show something else than its key. */
  name?: string;
}

export interface Dimension {
  groupBy: string;
  groupKey: GroupKey;
}

export interface DimensionFilter {
  key: string;
  /** Empty: any value. For a virtual tag: the tag is only switched on. */
  values: string[];
}

/** The filters of a bill request. */
export interface BillIncludes {
  dimensions: DimensionFilter[];
  tag?: DimensionFilter | null;
}

/** The filters as a view keeps them. */
export interface BillFilters {
  filterDimensions: DimensionFilter[];
  filterTags?: DimensionFilter | null;
}

export interface ExchangeRate {
  currencyCode: string;
  rate: number;
}

export interface BillDetailRow extends BillMoney {
  dims: Dimension[];
}

export interface BillGroup extends BillMoney {
  groupKey: GroupKey;
  resourceCount?: number;
  rows?: List<BillDetailRow>;
  /** Bills of organisations: the cost centre, and the share (0 to 1) of the group that it bears. */
  unitId?: string;
  unitName?: string;
  coverage?: number;
}

export interface TagCoverage {
  paymentForTag: number;
  paymentTotal: number;
  resourceCountCovered: number;
  resourceCountTotal: number;
}

/** The bill of one cloud account in one period. */
export interface ABill extends BillMoney {
  id: string;
  name: string;
  /** Provider type of the account. */
  type: string;
  groupBy: string;
  granularity: Granularity;
  timestamp: string;
  currency: string;
  /** Nothing is posted for this period yet. */
  noData?: boolean;
  /** First and last day of a bill merged from several. */
  span?: TimePeriod;
  userDiscount?: number;
  rateList?: List<ExchangeRate>;
  tagCoverage?: TagCoverage;
  groups?: List<BillGroup>;
}

export interface CurrencyTotal extends BillMoney {
  currency: string;
}

export interface VTagMoney {
  price: Amount;
  coupon: Amount;
  invoice: InvoiceAmounts;
  payment: PaymentAmounts;
}

export interface PBillVTagAccount extends VTagMoney {
  accountId: string;
  accountName: string;
  accountType: string;
}

export interface PBillVTagGroup extends VTagMoney {
  /** A value of the virtual tag; "N/A" for costs without one. */
  value: string;
  byAccount?: List<PBillVTagAccount>;
}

/** The bill of all accounts in one period. */
export interface PBill extends BillMoney {
  granularity: Granularity;
  timestamp: string;
  currency: string;
  noData?: boolean;
  span?: TimePeriod;
  rateList?: List<ExchangeRate>;
  /** One bill for each account. */
  vIzoze?: List<ABill>;
  byCurrency?: List<CurrencyTotal>;
  byVTag?: List<PBillVTagGroup>;
}

/** Where a cost centre that is mounted from another organisation comes from. */
export interface MountPoint {
  id: string;
  nameOverride?: string;
  domainIdRemote?: string;
  domainNameRemote?: string;
  /** Empty: the whole remote organisation. */
  unitIdRemote?: string;
  /** Its whole path there, which begins with "/". */
  unitNameRemote?: string;
  rulesetIdRemote?: string;
  rulesetNameRemote?: string;
  /** The source no longer exists. */
  broken?: boolean;
}

/** One cloud account as it is allocated to a cost centre. */
export interface UBillAccount extends BillMoney {
  accountId: string;
  accountName: string;
  accountType: string;
  groupBy?: string;
  noData?: boolean;
  /** Allocated resource by resource; there is a single group "total" then. */
  isResourceMapping?: boolean;
  mountPoint?: MountPoint | null;
  groups?: List<BillGroup>;
}

/** A detail row of one allocated account. */
export interface UBillAccountGroupRow extends BillMoney {
  unitId?: string;
  unitName?: string;
  coverage: number;
  dims: Dimension[];
}

/** The bill of a cost centre, or of a whole organisation, in one period. */
export interface UBill extends BillMoney {
  id: string;
  shortName: string;
  fullName: string;
  rulesetId?: string;
  rulesetName?: string;
  mountPoint?: MountPoint | null;
  granularity: Granularity;
  timestamp: string;
  currency: string;
  noData?: boolean;
  span?: TimePeriod;
  rateList?: List<ExchangeRate>;
  billByAccount?: List<UBillAccount>;
  billByCurrency?: List<CurrencyTotal>;
  children?: List<UBill>;
}

/** A bill of a whole organisation. */
export type DBill = UBill;

export interface UnitValue {
  unit: string;
  curr: number;
  prev: number;
  est: number;
  attr?: List<string>;
}

export interface OrderEntry {
  type: string;
  payment: number;
  invoice: number;
  count: number;
}

/** One period of a usage row that covers several. */
export interface UsagePeriod {
  timestamp: string;
  price: number;
  invoice: number;
  coupon: number;
  payment: number;
  usageByUnit: UnitValue[];
  priceByUnit: UnitValue[];
}

/** The usage of one charge item in one combination of dimensions. */
export interface UsageGroup {
  uniqKey?: string;
  dimListId?: string;
  groupKey?: GroupKey;
  dimList?: List<Dimension>;
  serviceCode?: string;
  serviceName?: string;
  chargeItemCode?: string;
  chargeItemName?: string;
  accountType?: string;
  bill: BillSum;
  usageByUnit?: List<UnitValue>;
  priceByUnit?: List<UnitValue>;
  runningPeriodByUnit?: List<UnitValue>;
  orderList?: List<OrderEntry>;
  /** Rows of organisations. */
  accountId?: string;
  accountName?: string;
  unitId?: string;
  unitName?: string;
  regionName?: string;
  resourceCount?: { curr: number; prev: number };
  coverage?: number;
  /** All accounts: what each account contributes. */
  byAccount?: List<UsageByAccount>;
  periods?: UsagePeriod[];
}

export interface UsageByAccount {
  accountId: string;
  accountName: string;
  accountType: string;
  usageByUnit?: List<UnitValue>;
  bill: BillSum;
}

export interface UsageBucket {
  timestamp: string;
  granularity?: Granularity;
  byGroup?: List<UsageGroup>;
}

export interface ChargeItemElement {
  key: string;
  chargeType: string;
  regionCode: string;
  regionName: string;
  spec: string;
  priceByUnit?: List<UnitValue>;
  usageByUnit?: List<UnitValue>;
  runningPeriodByUnit?: List<UnitValue>;
  bill: BillMoney & { currency: string };
}

export interface ChargeItem {
  code: string;
  name: string;
  bill: BillMoney & { currency: string };
  usageSum?: List<UnitValue>;
  elements?: List<ChargeItemElement>;
}

/** The bill of one resource in one period. */
export interface RBill extends BillMoney {
  granularity: Granularity;
  timestamp: string;
  currency: string;
  noData?: boolean;
  chargeItems?: List<ChargeItem>;
  resourceTypeName?: string;
  serviceName?: string;
  regionName?: string;
}

/** One resource in a list of resources with their costs. */
export interface ResourceBillSummary extends BillMoney {
  /** The engine's name of the resource, its identity across bills. */
  mrn: string;
  resourceId: string;
  alias: string;
  accountType: string;
  currency: string;
  timestamp: string;
  serviceCode: string;
  serviceName: string;
  regionCode: string;
  regionName: string;
  location: string;
  resourceTypeCode: string;
  resourceTypeName: string;
  billingObjectKind?: 'resource' | 'commitment' | 'cost_group';
  sourceResourceIds?: List<string>;
  dimList?: List<Dimension>;
  chargeItems?: List<ChargeItem>;
}

/** What one period contributes to an organisation's row over several. */
export interface CoveragePart {
  month: string;
  /** 0 to 1. */
  coverage: number;
  payment: number;
  invoice: number;
  coupon: number;
  price: number;
  usageByUnit?: List<UnitValue>;
  priceByUnit?: List<UnitValue>;
}

/** The same as an organisation bears it. */
export interface AllocatedResource extends ResourceBillSummary {
  accountId?: string;
  accountName?: string;
  /** 0 to 1. */
  coverage?: number;
  coverageParts?: List<CoveragePart>;
}

export interface AnomalyRange {
  isAnomaly: boolean;
  /** The day is left out of alerts. */
  skipped: boolean;
  curr: number;
  prev: number;
  expected: number;
  upper: number;
  lower: number;
}

export type AnomalyRanges = Record<'onDemand' | 'subscription', { range: AnomalyRange }>;

export type AnomalyResult = Record<Metric, AnomalyRanges>;

/** One day's bill with the verdict on it. */
export interface AnomalyDay extends ABill {
  anomaly: AnomalyResult;
  groupKey?: GroupKey;
  resourceCount?: number;
}

export interface OnDemandAlgoParams {
  enabled: boolean;
  windowSize: number;
  newNormalDays: number;
  alpha: number;
  beta: number;
  gamma: number;
  confidenceLevel: number;
  seasonLen: number;
  sensitivity: number;
  allowDecrease: boolean;
  minThreshold: number;
  minIncreaseThreshold: number;
  useSubscriptionAlgo: boolean;
}

export interface SubscriptionAlgoParams {
  enabled: boolean;
  trendSensitivity: number;
  windowSize: number;
  allowNegative: boolean;
  max: number;
}

interface AnomalyCounts<Params> {
  anomalyCountPayment: number;
  anomalyCountInvoice: number;
  algoParams: Params;
}

export interface AnomalySummary {
  currency: string;
  onDemand: AnomalyCounts<OnDemandAlgoParams>;
  subscription: AnomalyCounts<SubscriptionAlgoParams>;
}

/** As the engine sends it: any field may be missing. */
export interface RawAnomalySummary {
  currency?: string | null;
  onDemand?: Partial<AnomalyCounts<Partial<OnDemandAlgoParams> | null>> | null;
  subscription?: Partial<AnomalyCounts<Partial<SubscriptionAlgoParams> | null>> | null;
}

export interface AnomalyGroup {
  groupKey: GroupKey;
  summary?: RawAnomalySummary;
  anomalies?: List<AnomalyDay>;
  dimList?: List<Dimension>;
}

export interface AnomalyAnswer {
  summary?: RawAnomalySummary;
  anomalies?: List<AnomalyDay>;
  groups?: List<AnomalyGroup>;
}
