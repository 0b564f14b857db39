import type { Metric, TimePeriod } from '#common/billRecords.ts';
import { listABillsSpan } from '#page/api/billSpans.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useMissingBills } from './useMissingBills.ts';

/**
 * One account's name if it lacks bills of a period, also where others share it. A payment that somebody has entered is whole,
 * while what is invoiced may still lack some.
 */
export function useAccountLackingBills(
  accountId: string,
  { start, end }: TimePeriod,
  rbacAccessId?: string,
  metric: Metric = 'payment',
): string[] {
  const load = () => {
    const request = { groupBy: 'total', includes: { dimensions: [] }, toCurrency: '' };
    return listABillsSpan(accountId, request, start, end, rbacAccessId, 'monthly');
  };
  const { data } = useAsyncData(load, [accountId, start, end, rbacAccessId], { enabled: accountId !== '' });
  return useMissingBills(
    (data ?? []).map(bill => ({ ...bill, payment: bill[metric] })),
    end,
  );
}
