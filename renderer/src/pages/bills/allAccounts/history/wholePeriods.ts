import type { PBill } from '#common/billRecords.ts';
import { supportsDailyCostData } from '#common/estimates.ts';
import { hasCosts } from '#page/billParts/aggregate/billRows.ts';

/** A range's days; where these lack what accounts are billed by the month, the months of it that are whole. */
export function wholePeriods(buckets: readonly PBill[], billed: readonly PBill[]): readonly PBill[] {
  const lacks = billed.some(({ vIzoze }) =>
    vIzoze?.some(account => !supportsDailyCostData(account.type) && hasCosts(account)),
  );
  return lacks ? billed : buckets;
}
