import type { ABill, PBill } from '#common/billRecords.ts';
import { sumMoney } from '#common/mergeBills.ts';

/** A range as far as it is that of some accounts. Periods without them are left out. */
export function scopedBuckets(buckets: readonly PBill[], belongs: (account: ABill) => boolean): PBill[] {
  return buckets.flatMap(bucket => {
    const vIzoze = (bucket.vIzoze ?? []).filter(belongs);
    return vIzoze.length ? [{ ...bucket, ...sumMoney(vIzoze), vIzoze, byCurrency: [], byVTag: [] }] : [];
  });
}
