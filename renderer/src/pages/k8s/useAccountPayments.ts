import { useMemo } from 'react';
import type { ABill } from '#common/billRecords.ts';
import { monthlyTotals } from '#page/api/monthlyTotals.ts';
import { useABillData } from '#page/api/useABillData.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';

const NONE: ReadonlyMap<string, ABill['payment']> = new Map();

/**
 * What a cluster's account was billed in each month of a span. A cluster's own costs don't tell whether more of them is to
 * come, as since a sync has stopped. Null until it is known; empty for days and where no month is over.
 */
export function useAccountPayments(
  accountId: string,
  start: string,
  end: string,
): ReadonlyMap<string, ABill['payment']> | null {
  const currentMonth = useCurrentMonth();
  const isAsked = start.length === 7 && start < currentMonth;
  const request = { ...monthlyTotals(start, end), skipRows: true };
  const { data, loading } = useABillData(accountId, request, undefined, isAsked);
  return useMemo(() => {
    if (loading) return null;
    return data && isAsked ? new Map(data.map(({ timestamp, payment }) => [timestamp, payment])) : NONE;
  }, [data, loading, isAsked]);
}
