import { useMemo } from 'react';
import type { PBill } from '#common/billRecords.ts';
import { compareAllAccountsDays } from '#common/sameDays.ts';
import { useHasPrevious } from '#page/billParts/slice/useHasPrevious.ts';

/**
 * A bill by virtual tag whose changes may be shown. Of a month that will get more bills there are no days to compare:
 * neither its values nor what is in them shows a change. Before there is a bill, nothing has a value.
 */
export function useComparable(bill: PBill | undefined): PBill | undefined {
  const hasPrevious = useHasPrevious();
  return useMemo(() => {
    if (bill?.noData) return { ...bill, byVTag: [] };
    if (!bill || hasPrevious(bill)) return bill;
    return compareAllAccountsDays(bill, { days: [], before: null, now: bill.timestamp });
  }, [bill, hasPrevious]);
}
