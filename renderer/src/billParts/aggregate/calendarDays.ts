import type { AsyncData } from '#page/api/useAsyncData.ts';

/** The bills of the days that a calendar shows, and maybe of others. */
export type CalendarDays<Bill> = Pick<AsyncData<readonly Bill[]>, 'data' | 'loading' | 'error' | 'refresh'>;

/** A view that has read its period day by day, and so the days of its calendar. */
export interface KnownDays<Bill> {
  buckets: readonly Bill[];
  refresh: () => Promise<boolean>;
}

/** Those of the view, if it has any; else what was read for the calendar alone. */
export const calendarDays = <Bill>(known: KnownDays<Bill> | undefined, read: CalendarDays<Bill>): CalendarDays<Bill> =>
  known ? { data: known.buckets, loading: false, error: null, refresh: known.refresh } : read;
