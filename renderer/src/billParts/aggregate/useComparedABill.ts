import { useCallback } from 'react';
import type { ABill } from '#common/billRecords.ts';
import type { BillRequest } from '#common/billRequests.ts';
import { compareAccountDays, type SameDays } from '#common/sameDays.ts';
import { listABillsSpan } from '#page/api/billSpans.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import type { ExplorerPeriod } from '../address/explorerPeriod.ts';
import { useSameDays } from './useSameDays.ts';
import { useWholeBills } from './useWholeBills.ts';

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
  const { viewType, pk } = period;
  const month = pk.start.slice(0, 7);
  const whole = useWholeBills(accountId, question, viewType === 'smb' && bill ? [bill] : [], month, month).get(month);
  const compare = useCallback((own: ABill, same: SameDays<ABill>) => compareAccountDays(own, same, whole), [whole]);
  return useSameDays<ABill>(bill, days, period, {
    queryKey: ['abill', accountId, question, rbacAccessId ?? ''],
    list: ({ start, end }) =>
      listABillsSpan(accountId, { ...question, skipRows: true }, start, end, rbacAccessId, 'daily'),
    compare,
    enabled,
  });
}
