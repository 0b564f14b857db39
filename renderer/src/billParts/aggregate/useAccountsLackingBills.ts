import type { ComponentProps } from 'react';
import type { TimePeriod } from '#common/billRecords.ts';
import { listPBillsSpan } from '#page/api/billSpans.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { MissingBills } from './MissingBills.tsx';
import { useMissingBills } from './useMissingBills.ts';

/**
 * What `MissingBills` tells of the user's accounts that lack bills of a period, for figures made of their costs that are no bills
 * themselves.
 */
export function useAccountsLackingBills(
  accountIds: readonly string[],
  { start, end }: TimePeriod,
  toCurrency: string,
): Required<ComponentProps<typeof MissingBills>> {
  const load = async () => {
    const teamShareOnly = { enabled: false, teamId: '' };
    const request = { groupBy: 'total', toCurrency, filters: [], userShareOnly: false, teamShareOnly };
    return (await listPBillsSpan(request, start, end, 'monthly')).flatMap(({ vIzoze }) => vIzoze ?? []);
  };
  const { data } = useAsyncData(load, [start, end, toCurrency], { name: ['accounts-billed'] });
  const bills = data?.filter(({ id }) => accountIds.includes(id)) ?? [];
  return { accounts: useMissingBills(bills, end), bills };
}
