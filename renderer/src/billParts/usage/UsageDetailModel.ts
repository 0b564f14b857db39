import type { UsageGroup } from '#common/billRecords.ts';

/** The charge items behind a group of a bill. */
export interface UsageDetailModel {
  rows: UsageGroup[];
  /** The timestamps that the rows cover, in the order of the answer. */
  periods: string[];
  /** The rows are one page of many. */
  paged?: true;
  /** Rows on all pages, after search and filters. */
  total?: number;
  /** The values to choose from, by column. */
  facets?: Record<string, string[]>;
  /** Least and greatest value, by column. */
  ranges?: Record<string, [number, number]>;
}
