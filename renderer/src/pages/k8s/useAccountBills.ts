import { useMemo } from 'react';
import type { ABill } from '#common/billRecords.ts';
import { firstBilled } from '#common/hadBill.ts';
import { monthlyTotals } from '#page/api/monthlyTotals.ts';
import { useABillData } from '#page/api/useABillData.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';

type AccountBill = Pick<ABill, 'payment' | 'isFirst'>;

const NONE: ReadonlyMap<string, AccountBill> = new Map();

/**
 * What a cluster's account was billed in each month of a span. A cluster's own costs don't tell whether more of them is to
 * come, as since a sync has stopped, nor whether nothing is known of the month before. Null until it is known; empty for days
 * and where no month is over.
 */
export function useAccountBills(
  accountId: string,
  start: string,
  end: string,
): ReadonlyMap<string, AccountBill> | null {
  const currentMonth = useCurrentMonth();
  const isAsked = start.length === 7 && start < currentMonth;
  const request = { ...monthlyTotals(start, end), skipRows: true };
  const { data, loading } = useABillData(accountId, request, undefined, isAsked);
  return useMemo(() => {
    if (loading) return null;
    if (!data || !isAsked) return NONE;
    const isFirst = (bill: ABill) => firstBilled([bill], ({ id }) => id).size > 0;
    return new Map(data.map(bill => [bill.timestamp, { payment: bill.payment, isFirst: isFirst(bill) }]));
  }, [data, loading, isAsked]);
}
