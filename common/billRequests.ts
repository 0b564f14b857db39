import type { BillIncludes, Granularity, Metric, TimePeriod } from './billRecords.ts';

/** What a bill request asks for, whatever its period. */
export interface BillRequest {
  /** "total", a dimension, or "tag::" or "vtag::" followed by a key. */
  groupBy: string;
  includes: BillIncludes;
  /** "" keeps the account's own currency. */
  toCurrency: string;
  /** Leave out the groups' detail rows. */
  skipRows?: boolean;
  /** Leave out the groups. */
  skipGroups?: boolean;
}

/** The period of a request: months for "monthly", days for "daily". */
export interface RequestFrame {
  granularity: Granularity;
  timePeriod: TimePeriod;
}

export interface BillQuery extends BillRequest, RequestFrame {}

/** The page of a list that the engine sorts, searches and filters. */
export interface TableQueryScope {
  /** Pages count from 1. */
  paginator: { page: number; pageSize: number };
  sort?: { column: string; desc: boolean };
  globalFilter?: { query: string };
  /** JSON text of a list of {id, value}; "[]" for none. */
  columnFilters?: string;
}

export interface UsageRequest {
  groupBy: string;
  /** "" for all. */
  chargeType?: string;
  includes: BillIncludes;
  toCurrency: string;
  hasLimit?: boolean;
  isResource?: boolean;
  brief?: boolean;
  skipDetail?: boolean;
  chargeItemKey?: string;
  /** "stream": the engine merges, sorts and pages the rows itself. */
  detailMode?: 'stream';
  detailPage?: UsageDetailPageRequest;
  /** Asks for the daily quantities of one charge item alone. */
  usageHistory?: { serviceName: string; chargeItemName: string; unit: string };
}

export interface UsageDetailPageRequest {
  page: number;
  pageSize: number;
  sorting?: { id: string; desc: boolean }[];
  globalFilter?: string;
  columnFilters?: { id: string; value: unknown }[];
  segments?: (TimePeriod & { granularity: Granularity })[];
}

export interface UsageQuery extends UsageRequest, RequestFrame {}

export interface ShareNarrowing {
  /** Only what is shared with the user. */
  userShareOnly?: boolean;
  /** Only what is shared with one team. */
  teamShareOnly?: { enabled: boolean; teamId: string };
}

export interface PBillRequest extends ShareNarrowing {
  groupBy: string;
  toCurrency: string;
  filters?: unknown[];
}

export interface PBillQuery extends PBillRequest, RequestFrame {}

export interface AiUsageRequest {
  toCurrency: string;
  /** "" for all accounts of AI providers. */
  accountId: string;
  hasLimit: boolean;
}

export interface AiUsageQuery extends AiUsageRequest, RequestFrame {}

/** A bill of an organisation or of one of its cost centres. */
export interface UBillRequest {
  rulesetId?: string;
  toCurrency: string;
}

export interface UBillQuery extends UBillRequest, RequestFrame {}

export interface SankeyQuery extends RequestFrame {
  billType: Metric;
  groupBy: string;
  includes: BillIncludes;
  toCurrency: string;
}

export interface ResourceSummaryQuery {
  timestamp: string;
  granularity: Granularity;
  includes: BillIncludes | Record<string, never>;
  toCurrency: string;
  scope: TableQueryScope;
}

export interface ResourceRangeSummaryQuery {
  timePeriod: TimePeriod;
  includes: BillIncludes | Record<string, never>;
  toCurrency: string;
  limit: number;
  /** Leave out what a list of names and amounts doesn't need. */
  summaryOnly?: boolean;
  /** Don't count the matching resources. */
  skipTotal?: boolean;
  sortBy?: Metric;
  /** The period that fills the `prev` amounts. */
  comparisonPeriod?: TimePeriod;
}
