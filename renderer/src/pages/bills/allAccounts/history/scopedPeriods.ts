import type { ABill, PBill } from '#common/billRecords.ts';
import { sumMoney } from '#common/mergeBills.ts';
import { wholePeriods } from './wholePeriods.ts';

/** A range as far as it is that of some accounts. Periods without them are left out. */
function scopedBuckets(buckets: readonly PBill[], belongs: (account: ABill) => boolean): PBill[] {
  return buckets.flatMap(bucket => {
    const vIzoze = (bucket.vIzoze ?? []).filter(belongs);
    // Others may have a bill where these have none yet.
    const noData = vIzoze.every(account => account.noData);
    return vIzoze.length ? [{ ...bucket, ...sumMoney(vIzoze), noData, vIzoze, byCurrency: [], byVTag: [] }] : [];
  });
}

/** The same, by the months of the range where these accounts are billed by them alone. */
export const scopedPeriods = (
  buckets: readonly PBill[],
  billed: readonly PBill[],
  belongs: (account: ABill) => boolean,
): readonly PBill[] => wholePeriods(scopedBuckets(buckets, belongs), scopedBuckets(billed, belongs));
