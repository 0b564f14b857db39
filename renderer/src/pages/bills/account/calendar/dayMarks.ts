import type { List, Metric } from '#common/billRecords.ts';
import type { SubscriptionCalendarDay } from '#page/api/subscriptionCalendar.ts';

/** Whether a day's subscriptions were charged a month earlier as well. */
export type Recurrence = 'recurring' | 'first_seen' | 'insufficient_history';

/** The days with subscription charges. There may be several records for one, each in its currency. */
export function dayMarks(days: List<SubscriptionCalendarDay> | undefined, metric: Metric): Map<string, Recurrence> {
  const marks = new Map<string, Recurrence>();
  for (const day of days ?? []) {
    if (!day.hasSubscriptions && !day[metric]) continue;
    const mark = recurrenceOf(day, metric);
    const known = marks.get(day.date) ?? mark;
    if (mark === known) marks.set(day.date, mark);
    else marks.set(day.date, [mark, known].includes('recurring') ? 'recurring' : 'insufficient_history');
  }
  return marks;
}

function recurrenceOf(day: SubscriptionCalendarDay, metric: Metric): Recurrence {
  const before = metric === 'invoice' ? day.previousInvoice : day.previousPayment;
  if ((day.hasSubscriptions && day.repeated) || before) return 'recurring';
  return day.previousAvailable ? 'first_seen' : 'insufficient_history';
}
