import type { ComponentProps } from 'react';
import type { Metric, TimePeriod } from '#common/billRecords.ts';
import { listABillsSpan } from '#page/api/billSpans.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { MissingBills } from './MissingBills.tsx';
import { lackingMonths, useLackingBills } from './useMissingBills.ts';

/**
 * What `MissingBills` tells of one account, also where others share it: its name if it lacks bills of a period, with their months
 * where that has several. A payment that somebody has entered is whole,
 * while what is invoiced may still lack some.
 */
export function useAccountLackingBills(
  accountId: string,
  { start, end }: TimePeriod,
  rbacAccessId?: string,
  metric: Metric = 'payment',
): Required<ComponentProps<typeof MissingBills>> {
  const load = () => {
    const request = { groupBy: 'total', includes: { dimensions: [] }, toCurrency: '' };
    return listABillsSpan(accountId, request, start, end, rbacAccessId, 'monthly');
  };
  const { data } = useAsyncData(load, [accountId, start, end, rbacAccessId], { enabled: accountId !== '' });
  const bills = (data ?? []).map(bill => ({ ...bill, payment: bill[metric] }));
  const lacking = useLackingBills(bills, end);
  const isNamed = bills.length > 1 || lacking.some(({ isPreviousCut }) => isPreviousCut);
  const names = lacking.slice(0, 1).map(({ name }) => (isNamed ? `${name} (${lackingMonths(lacking)})` : name));
  return { accounts: names, bills };
}
