import type { AccountAmounts, DayOfAccounts } from '#common/estimates.ts';

/** One account's bill in a view over several. Its `payment` is what the view shows, also where that is the invoice. */
export interface BriefAccount extends AccountAmounts {
  id: string;
  name: string;
}

export type BriefDay = DayOfAccounts<BriefAccount>;
