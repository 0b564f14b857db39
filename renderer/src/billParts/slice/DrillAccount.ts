import type { BillDetailRow } from '#common/billRecords.ts';

/** One account of a drill over several. */
export interface DrillAccount {
  accountId: string;
  accountName: string;
  /** Provider type. */
  accountType: string;
  rows: readonly BillDetailRow[];
  /** Its totals, for a drill in which no account has rows. */
  invoice?: number | undefined;
  payment?: number | undefined;
}
