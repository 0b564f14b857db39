import type { BillIncludes, Metric } from '#common/billRecords.ts';
import type { AnomalyCauseAnswer } from '#page/api/anomalySubscription.ts';
import type { ApiEnvelope } from '#page/api/apiRequest.ts';

/** What a view tells the root-cause report about itself. */
export interface AnomalyCauseContext {
  /** "" in organisations, which have no usage of single charge items. */
  accountId: string;
  granularity: string;
  /** "unit" in organisations: cost centres contribute there, not services. */
  groupBy: string;
  /** Absent or "" for the whole scope. */
  groupKey?: string;
  billType?: Metric;
  currency: string;
  billIncludes: BillIncludes;
  /** Tells apart what `loadCause` reads from. */
  scopeKey?: string;
  /** Takes the place of the account's own request. */
  loadCause?: (day: string) => Promise<ApiEnvelope<AnomalyCauseAnswer>>;
}
