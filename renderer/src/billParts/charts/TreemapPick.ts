import type { ABill, BillFilters } from '#common/billRecords.ts';
import type { PeriodKey } from '#common/period.ts';

/** What a leaf of a bill's treemap opens: a group of an account's bill, or one charge item in it. */
export interface TreemapPick extends Partial<BillFilters> {
  abill: ABill;
  /** As the engine names it; empty where it only describes the group. */
  groupKey: string;
  groupLabel: string;
  chargeItemKey?: string;
  /** First and last period that the chart covers. */
  start?: PeriodKey;
  end?: PeriodKey;
}
