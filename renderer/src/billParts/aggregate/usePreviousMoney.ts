import { useMemo } from 'react';
import type { BillMoney, TimePeriod } from '#common/billRecords.ts';
import { sumMoney } from '#common/mergeBills.ts';
import { previousOf } from '#common/period.ts';
import { bucketsOf, segments } from '#common/segments.ts';
import type { SpanDisplay } from '#page/api/billSpans.ts';
import { useRead } from '#page/api/useRead.ts';
import { billedPeriod } from '../address/billedPeriod.ts';
import type { ExplorerPeriod } from '../address/explorerPeriod.ts';

/** Of accounts that are billed by the month nothing else of a span is known. */
const wholeMonthsIn = ({ start, end }: TimePeriod) =>
  segments(start, end).flatMap(({ granularity, ...span }) =>
    granularity === 'monthly' ? bucketsOf(span, granularity) : [],
  ).length;

/**
 * What was spent in the time right before a range. The bill of a single month or day has these amounts itself. In a
 * range each bill has those of the period before it, which mostly lies within the range, so here the time before the
 * range is read.
 */
export function usePreviousMoney(
  queryKey: readonly unknown[],
  period: ExplorerPeriod,
  list: (
    span: TimePeriod,
    display: SpanDisplay | undefined,
  ) => Promise<readonly (Partial<BillMoney> & { timestamp: string; noData?: boolean })[]>,
  enabled = true,
) {
  const { isHistory, pk } = period;
  const span = previousOf(pk);
  // A range without a whole month lacks the accounts that are billed by months alone, so the time before it does, too.
  const display = billedPeriod(period).granularity === 'daily' ? 'daily' : undefined;
  const read = useRead(
    {
      queryKey: ['previous-money', ...queryKey, span.start, span.end, display],
      queryFn: async () => {
        const bills = await list(span, display);
        // Where the first bills lie within this time, or some are lacking, their sum would pass for what all of it cost.
        const isWhole = bills.some(({ timestamp }) => timestamp <= span.start) && !bills.some(({ noData }) => noData);
        return { ...sumMoney(bills), noData: !isWhole };
      },
    },
    enabled && isHistory,
  );
  const hasOtherMonths = display !== 'daily' && wholeMonthsIn(span) !== wholeMonthsIn(pk);
  const { data: money, error, refresh } = read;
  const data = useMemo(() => money && { ...money, hasOtherMonths }, [money, hasOtherMonths]);
  return isHistory ? { data, error, refresh } : undefined;
}

export type PreviousMoney = ReturnType<typeof usePreviousMoney>;
