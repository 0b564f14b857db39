import type { ABill, BillGroup } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { sumBillAmounts } from '#common/mergeBills.ts';

/** The groups of one account's bills as one list, in the order in which they first appear. */
export function mergeBillGroups(bills: readonly Pick<ABill, 'groups'>[]): BillGroup[] {
  if (bills.length <= 1) return bills[0]?.groups ?? [];
  const merged = new Map<string, BillGroup>();
  for (const group of bills.flatMap(({ groups }) => groups ?? [])) {
    const key = groupKeyLabel(group.groupKey);
    const known = merged.get(key);
    const rows = [...(known?.rows ?? []), ...(group.rows ?? [])];
    merged.set(key, { ...(known ? sumBillAmounts(known, group) : sumBillAmounts(group)), rows });
  }
  return [...merged.values()];
}
