import type { Granularity } from '#common/billRecords.ts';

/** Whose allocated costs are taken apart, and over which time. */
export interface AllocationScope {
  domainId: string;
  /** The cost centre; absent or empty for the whole organisation. */
  unitId?: string | undefined;
  rulesetId: string;
  currency: string;
  /** The month or day of the bill. */
  month: string;
  /** The bill's periods, where it covers several. */
  months?: readonly string[] | undefined;
  granularity: Granularity;
}

export const periodsOf = ({ month, months }: Pick<AllocationScope, 'month' | 'months'>): readonly string[] =>
  months?.length ? months : [month];
