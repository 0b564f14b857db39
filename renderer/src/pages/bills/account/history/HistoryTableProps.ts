import type { ProvAccount } from '#common/accountRecords.ts';
import type { ABill, BillFilters } from '#common/billRecords.ts';

/** What every table of a history is given. */
export interface HistoryTableProps extends BillFilters {
  account: Pick<ProvAccount, 'id' | 'type'>;
  /** One for each month or day. */
  vizoze: readonly ABill[];
  groupBy: string;
  currency: string;
  /** Reads the range anew. It has failed when it answers false or rejects. */
  onRefresh: () => Promise<unknown>;
  refreshing?: boolean;
}
