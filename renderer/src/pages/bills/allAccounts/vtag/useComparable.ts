import { useMemo } from 'react';
import type { PBill } from '#common/billRecords.ts';
import { ALL_BILLED, compareAllAccountsDays } from '#common/sameDays.ts';
import { useIsComparable } from '../useIsComparable.ts';

/**
 * A bill by virtual tag whose changes may be shown. Of a month that will get more bills there are no days to compare:
 * neither its values nor what is in them shows a change. Before there is a bill, nothing has a value.
 */
export function useComparable(bill: PBill | undefined): PBill | undefined {
  const isComparable = useIsComparable();
  return useMemo(() => {
    if (bill?.noData) return { ...bill, byVTag: [] };
    if (!bill) return bill;
    if (isComparable(bill)) return bill.timestamp.length === 7 ? compareAllAccountsDays(bill, ALL_BILLED) : bill;
    return compareAllAccountsDays(bill, { days: [], before: null, now: bill.timestamp });
  }, [bill, isComparable]);
}
