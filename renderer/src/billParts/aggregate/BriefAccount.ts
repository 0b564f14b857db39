import type { AccountAmounts, DayOfAccounts } from '#common/estimates.ts';

/** One account's bill in a view over several. Its `payment` is what the view shows, also where that is the invoice. */
export interface BriefAccount extends AccountAmounts {
  id: string;
  /** Where the id is that of a part. */
  accountId?: string;
  name: string;
  /** The bill's month or day. */
  timestamp?: string;
}

export type BriefDay = DayOfAccounts<BriefAccount>;
