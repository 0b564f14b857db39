import type { TimePeriod } from '#common/billRecords.ts';
import { listABillsSpan } from '#page/api/billSpans.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useMissingBills } from './useMissingBills.ts';

/** One account's name if it lacks bills of a period, also where others share it. */
export function useAccountLackingBills(accountId: string, { start, end }: TimePeriod, rbacAccessId?: string): string[] {
  const load = () => {
    const request = { groupBy: 'total', includes: { dimensions: [] }, toCurrency: '' };
    return listABillsSpan(accountId, request, start, end, rbacAccessId, 'monthly');
  };
  const { data } = useAsyncData(load, [accountId, start, end, rbacAccessId], { enabled: accountId !== '' });
  return useMissingBills(data ?? [], end);
}
