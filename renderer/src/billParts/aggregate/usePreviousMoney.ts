import type { BillMoney, TimePeriod } from '#common/billRecords.ts';
import { sumMoney } from '#common/mergeBills.ts';
import { previousOf } from '#common/period.ts';
import { useRead } from '#page/api/useRead.ts';
import type { ExplorerPeriod } from '../address/explorerPeriod.ts';

/**
 * What the time right before a range cost. The bill of a month or a day says itself what it is compared with; the bills
 * of a range each name the time before themselves, which is mostly the range's own.
 */
export function usePreviousMoney(
  queryKey: readonly unknown[],
  { isHistory, pk }: ExplorerPeriod,
  list: (span: TimePeriod) => Promise<readonly Partial<BillMoney>[]>,
  enabled = true,
) {
  const span = previousOf(pk);
  const read = useRead(
    {
      queryKey: ['previous-money', ...queryKey, span.start, span.end],
      queryFn: async () => sumMoney(await list(span)),
    },
    enabled && isHistory,
  );
  return isHistory ? read : undefined;
}

export type PreviousMoney = ReturnType<typeof usePreviousMoney>;
