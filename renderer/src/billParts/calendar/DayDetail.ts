import type { ABill, Metric } from '#common/billRecords.ts';
import type { SubscriptionCalendarRequest } from '#page/api/subscriptionCalendar.ts';

/** What the lists of a day's detail need. */
export interface DayDetail {
  date: string;
  accountId: string;
  /** The calendar's own request, of which the day's details are a part. */
  request: SubscriptionCalendarRequest;
  metric: Metric;
  /** The day in the calendar. */
  bill: ABill | undefined;
}

/** Groups or entries on one page. */
export const CALENDAR_DAY_PAGE_SIZE = 20;
