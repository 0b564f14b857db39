import { useMemo } from 'react';
import type { TimePeriod } from '#common/billRecords.ts';
import { previousOf, sameDayBefore } from '#common/period.ts';
import { useRead } from '#page/api/useRead.ts';
import { useToday } from '#page/components/useToday.ts';
import type { ExplorerPeriod } from '../address/explorerPeriod.ts';

interface DaysSource<Bill> {
  /** Names whose bills they are, in which currency and by which grouping. */
  queryKey: readonly unknown[];
  list: (days: TimePeriod) => Promise<readonly Bill[]>;
  compare: (bill: Bill, days: readonly Bill[], before: readonly Bill[], now: string) => Bill;
  enabled?: boolean;
}

const NONE: readonly never[] = [];

/**
 * The bill of a month that isn't over, compared with the same days of the month before; any other bill as it is. `days`:
 * its month's, from which it is known how far that has come. Until all is read, no change shows.
 */
export function useSameDays<Bill>(
  bill: Bill | undefined,
  days: readonly Bill[] | null,
  { viewType, pk }: ExplorerPeriod,
  { queryKey, list, compare, enabled = true }: DaysSource<Bill>,
): Bill | undefined {
  const today = useToday();
  const isRunning = viewType === 'smb' && pk.start.slice(0, 7) === today.slice(0, 7);
  const { start } = previousOf(pk);
  const end = sameDayBefore(pk, today);
  const { data: before } = useRead(
    { queryKey: ['same-days', ...queryKey, start, end], queryFn: () => list({ start, end }) },
    enabled && isRunning,
  );
  return useMemo(
    () => (bill && isRunning ? compare(bill, (before && days) ?? NONE, before ?? NONE, today) : bill),
    [bill, isRunning, compare, before, days, today],
  );
}
