import { useMemo } from 'react';
import type { PBill } from '#common/billRecords.ts';
import { compareAllAccountsDays } from '#common/sameDays.ts';
import { hasPrevious } from '#page/billParts/slice/hasPrevious.ts';

/**
 * A bill by virtual tag whose changes may be shown. There are no days to compare a running month with: neither its values
 * nor what is in them shows a change. Before there is a bill, nothing has a value.
 */
export const useComparable = (bill: PBill | undefined): PBill | undefined =>
  useMemo(() => {
    if (bill?.noData) return { ...bill, byVTag: [] };
    return bill && !hasPrevious(bill) ? compareAllAccountsDays(bill, [], [], bill.timestamp) : bill;
  }, [bill]);
