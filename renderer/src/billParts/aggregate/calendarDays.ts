import { useMemo } from 'react';
import type { TimePeriod } from '#common/billRecords.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';

/** The bills of the days that a calendar shows. */
export type CalendarDays<Bill> = Pick<AsyncData<readonly Bill[]>, 'data' | 'loading' | 'error' | 'refresh'>;

/** A view that has read its period day by day, and so the days of its calendar. */
export interface KnownDays<Bill> {
  buckets: readonly Bill[];
  refresh: () => Promise<boolean>;
}

/** Those of the view, if it has any; else what was read for the calendar alone. */
export function useCalendarDays<Bill extends { timestamp: string }>(
  known: KnownDays<Bill> | undefined,
  { start, end }: TimePeriod,
  read: CalendarDays<Bill>,
): CalendarDays<Bill> {
  const buckets = known?.buckets;
  const data = useMemo(
    () =>
      buckets?.filter(({ timestamp }) => {
        const day = timestamp.slice(0, 10);
        return day >= start && day <= end;
      }),
    [buckets, start, end],
  );
  return known && data ? { data, loading: false, error: null, refresh: known.refresh } : read;
}
