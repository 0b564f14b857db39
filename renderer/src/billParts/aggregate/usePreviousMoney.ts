import type { BillMoney, TimePeriod } from '#common/billRecords.ts';
import { sumMoney } from '#common/mergeBills.ts';
import { isCompared, previousOf } from '#common/period.ts';
import type { SpanDisplay } from '#page/api/billSpans.ts';
import { useRead } from '#page/api/useRead.ts';
import { useToday } from '#page/components/useToday.ts';
import { billedPeriod } from '../address/billedPeriod.ts';
import type { ExplorerPeriod } from '../address/explorerPeriod.ts';

type EarlierBill = Partial<BillMoney> & { timestamp: string; noData?: boolean };

/**
 * What was spent in the time right before a range. The bill of a single month or day has these amounts itself. In a
 * range each bill has those of the period before it, which mostly lies within the range, so here the time before the
 * range is read. Null for a range that is compared with nothing.
 */
export function usePreviousMoney(
  queryKey: readonly unknown[],
  period: ExplorerPeriod,
  list: (span: TimePeriod, display: SpanDisplay | undefined) => Promise<readonly EarlierBill[]>,
  enabled = true,
) {
  const { isHistory, pk } = period;
  const hasPrevious = isCompared(pk, useToday());
  const span = previousOf(pk);
  // A range without a whole month lacks the accounts that are billed by months alone, so the time before it does, too.
  const display = billedPeriod(period).granularity === 'daily' ? 'daily' : undefined;
  const read = useRead(
    {
      queryKey: ['previous-money', ...queryKey, span.start, span.end, display],
      queryFn: async () => {
        const bills = await list(span, display);
        // The sum of a part would pass for what all of that time cost.
        const isWhole = bills.some(({ timestamp }) => timestamp <= span.start) && !bills.some(({ noData }) => noData);
        return { ...sumMoney(bills), noData: !isWhole };
      },
    },
    enabled && isHistory && hasPrevious,
  );
  if (!isHistory) return undefined;
  return hasPrevious ? read : null;
}

export type PreviousMoney = ReturnType<typeof usePreviousMoney>;
