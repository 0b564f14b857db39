import type { DimensionFilter } from '#common/billRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { isSame } from '#page/api/isSame.ts';
import { changeInSteps } from '#page/components/changeInSteps.ts';
import { readSkipped } from './readSkipped.ts';

interface Clearing {
  accountId: string;
  timePeriod: { start: string; end: string };
  filter: readonly DimensionFilter[];
  /** What syncs have left out so far. */
  skipped: readonly DimensionFilter[];
}

const skip = (accountId: string, filter: readonly DimensionFilter[]) =>
  AccountService.updateSkipBillDims(accountId, { includes: { dimensions: [...filter] } });

/**
 * Deletes rows and has syncs leave them out from then on. The second comes first, or a sync in between would bring them
 * back; but what isn't deleted must be fetched on.
 */
export const clearAndSkip = changeInSteps('bills.clearAndSkip', {
  async finish({ accountId, timePeriod, filter }: Clearing) {
    await skip(accountId, filter);
    await BillsService.clearABill(accountId, { timePeriod, includes: { dimensions: [...filter] } });
  },
  async takeBack({ accountId, filter, skipped }) {
    // Colleagues may have chosen something else since.
    if (isSame(await readSkipped(accountId), filter)) await skip(accountId, skipped);
  },
});
