import type { TimePeriod } from '#common/billRecords.ts';
import { monthEnd, monthStart } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';

/** The days of a bill's span, newest first. Days to come have no resource bills: they count only where no other is. */
export function postedDays({ start, end }: TimePeriod, today: string): string[] {
  const span = {
    start: start.length > 7 ? start : monthStart(start),
    end: end.length > 7 ? end : monthEnd(end),
  };
  if (span.start <= today && span.end > today) span.end = today;
  return bucketsOf(span, 'daily').toReversed();
}
