import { useMemo } from 'react';
import type { ABill, TimePeriod } from '#common/billRecords.ts';
import { expectsMore } from '#common/estimates.ts';
import { monthBefore, previousOf, sameDayBefore } from '#common/period.ts';
import { ALL_BILLED, type SameDays } from '#common/sameDays.ts';
import { useRead } from '#page/api/useRead.ts';
import { useToday } from '#page/components/useToday.ts';
import type { ExplorerPeriod } from '../address/explorerPeriod.ts';
import { useLateAccounts } from '../slice/useLateAccounts.ts';

interface DaysSource<Bill> {
  /** Names whose bills they are, in which currency and by which grouping. */
  queryKey: readonly unknown[];
  list: (days: TimePeriod) => Promise<readonly Bill[]>;
  compare: (bill: Bill, days: SameDays<Bill>) => Bill;
  enabled?: boolean;
}

const NONE: readonly never[] = [];

/**
 * The bill of a month that will get more bills, compared with the same days of the month before; any other bill as it is,
 * but for accounts that had none in the month before, which show no change.
 * `days`: its month's, from which it is known how far that has come. Until all is read, no change shows, nor does any of
 * today, which nothing is like.
 */
export function useSameDays<Bill extends Pick<ABill, 'payment'>>(
  bill: Bill | undefined,
  days: readonly Bill[] | null,
  { viewType, pk }: Pick<ExplorerPeriod, 'viewType' | 'pk'>,
  { queryKey, list, compare, enabled = true }: DaysSource<Bill>,
): Bill | undefined {
  const today = useToday();
  const late = useLateAccounts();
  const month = viewType === 'smb' ? pk.start.slice(0, 7) : '';
  const isRunning = month === today.slice(0, 7);
  const isLate = month === monthBefore(today.slice(0, 7)) && late?.size !== 0;
  const isOver = month !== '' && month < today.slice(0, 7) && !isLate;
  const isOpen = isRunning || isLate || (isOver && !!bill && expectsMore(bill));
  const isToday = viewType === 'smbd' && pk.end >= today;
  const previous = previousOf(pk);
  const { start } = previous;
  const end = isRunning ? sameDayBefore(pk, today) : previous.end;
  const { data: before } = useRead(
    { queryKey: ['same-days', ...queryKey, start, end], queryFn: () => list({ start, end }) },
    enabled && isOpen,
  );
  return useMemo(() => {
    if (isToday && bill) return compare(bill, { days: NONE, before: null, now: today });
    if (!bill || month === '') return bill;
    if (!isOpen) return compare(bill, { ...ALL_BILLED, days: days ?? NONE });
    return compare(bill, { days: days ?? NONE, before, now: today, late: isLate ? late : null, isOver });
  }, [bill, month, isOpen, isToday, isLate, isOver, compare, before, days, late, today]);
}
