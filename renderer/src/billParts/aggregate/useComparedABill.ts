import { useCallback, useMemo } from 'react';
import type { ABill } from '#common/billRecords.ts';
import type { BillRequest } from '#common/billRequests.ts';
import { hadBill } from '#common/hadBill.ts';
import { addDays } from '#common/period.ts';
import { ALL_BILLED, compareAccountDays, type SameDays } from '#common/sameDays.ts';
import { listABillsSpan } from '#page/api/billSpans.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useABillsSpan } from '#page/api/useABillsSpan.ts';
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
  const compared = useSameDays<ABill>(bill, days, period, {
    queryKey: ['abill', accountId, question, rbacAccessId ?? ''],
    list: ({ start, end }) =>
      listABillsSpan(accountId, { ...question, skipRows: true }, start, end, rbacAccessId, 'daily'),
    compare,
    enabled,
  });
  const isAfterGap = useIsAfterGap(accountId, question, viewType === 'smbd' ? bill : undefined);
  return useMemo(
    () => (isAfterGap && compared ? compareAccountDays(compared, ALL_BILLED) : compared),
    [isAfterGap, compared],
  );
}

/** Whether nothing is known of the day before, which isn't a day without costs: all of this one would pass for new. */
function useIsAfterGap(accountId: string, { toCurrency }: BillRequest, bill: ABill | undefined): boolean {
  const { rbacAccessId } = useGrant();
  const isDoubtful = !!bill && !bill.noData && !hadBill([bill]);
  const before = isDoubtful ? addDays(bill.timestamp, -1) : '';
  const everything = { groupBy: 'total', includes: { dimensions: [] }, toCurrency, skipRows: true };
  const { data } = useABillsSpan(accountId, everything, before, before, 'daily', rbacAccessId, isDoubtful);
  // Of the time before an account's first bill the engine has nothing to tell.
  return isDoubtful && !!data?.every(({ noData }) => noData);
}
