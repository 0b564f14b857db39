import { useCallback } from 'react';
import type { ABill } from '#common/billRecords.ts';
import type { BillRequest } from '#common/billRequests.ts';
import { hadBill } from '#common/hadBill.ts';
import { compareAccountDays, type SameDays } from '#common/sameDays.ts';
import { listABillsSpan } from '#page/api/billSpans.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useABillData } from '#page/api/useABillData.ts';
import type { ExplorerPeriod } from '../address/explorerPeriod.ts';
import { useSameDays } from './useSameDays.ts';

/** An account's bill of one month or day as `useSameDays` compares it. `question`: what it was asked for by. */
export function useComparedABill(
  accountId: string,
  question: BillRequest,
  bill: ABill | undefined,
  days: readonly ABill[] | null,
  period: Pick<ExplorerPeriod, 'viewType' | 'pk'>,
  enabled: boolean,
): ABill | undefined {
  const { rbacAccessId } = useGrant();
  const { includes, toCurrency } = question;
  const { viewType, pk } = period;
  // What a filter leaves may be new in an account that had a bill: only the whole one tells.
  const isPart = !!includes && (includes.dimensions.length > 0 || !!includes.tag);
  const isDoubtful = isPart && viewType === 'smb' && !!bill && !hadBill([bill]);
  const month = pk.start.slice(0, 7);
  const everything = { groupBy: 'total', includes: { dimensions: [] }, toCurrency, skipRows: true };
  const request = { ...everything, granularity: 'monthly', timePeriod: { start: month, end: month } } as const;
  const whole = useABillData(accountId, request, rbacAccessId, isDoubtful).data?.[0];
  const compare = useCallback((own: ABill, same: SameDays<ABill>) => compareAccountDays(own, same, whole), [whole]);
  return useSameDays<ABill>(bill, days, period, {
    queryKey: ['abill', accountId, question, rbacAccessId ?? ''],
    list: ({ start, end }) =>
      listABillsSpan(accountId, { ...question, skipRows: true }, start, end, rbacAccessId, 'daily'),
    compare,
    enabled,
  });
}
