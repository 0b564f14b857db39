import type { AccountPeriod } from '#common/allocationRows.ts';
import type { BillMoney } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { sumMoney } from '#common/mergeBills.ts';

/** What an account, or one group of it, had in a period, if that is known; of a month also where only its days are. */
export function periodMoney(
  bills: readonly AccountPeriod[],
  period: string,
  groupKey: string | undefined,
): (BillMoney & { noData?: boolean }) | undefined {
  const found = bills.filter(({ month }) => month.startsWith(period)).map(({ bill }) => bill);
  const parts = groupKey
    ? found.flatMap(({ groups }) => (groups ?? []).filter(group => groupKeyLabel(group.groupKey) === groupKey))
    : found;
  const noData = found.length > 0 && found.every(bill => bill.noData);
  if (parts.length === 0 && !noData) return undefined;
  return { ...sumMoney(parts), ...(noData && { noData }) };
}
