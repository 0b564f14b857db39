import type { Granularity, TimePeriod } from './billRecords.ts';
import { addDays, monthEnd, monthStart, shiftMonth, today } from './period.ts';

/** One request's time: months for "monthly", days of a single month for "daily". */
export interface RequestSegment extends TimePeriod {
  granularity: Granularity;
}

/** The texts from `start` to `end`; stops even where an end isn't a day of the calendar. */
function sequence(start: string, end: string, next: (text: string) => string): string[] {
  const texts: string[] = [];
  for (let text = start; text <= end; text = next(text)) {
    texts.push(text);
    if (text === end) break;
  }
  return texts;
}

/**
 * The fewest requests that cover a span exactly: its whole months in one, and the days of a partial first and last
 * month. Ends are days, or months for their first and last day.
 */
export function segments(start: string, end: string): RequestSegment[] {
  const last = end.length <= 7 ? monthEnd(end) : end;
  const found: RequestSegment[] = [];
  for (let day = start.length <= 7 ? `${start}-01` : start; day <= last;) {
    const month = day.slice(0, 7);
    const endOfMonth = monthEnd(day);
    const until = endOfMonth < last ? endOfMonth : last;
    const previous = found.at(-1);
    if (day !== monthStart(day) || until !== endOfMonth) found.push({ start: day, end: until, granularity: 'daily' });
    else if (previous?.granularity === 'monthly') previous.end = month;
    else found.push({ start: month, end: month, granularity: 'monthly' });
    if (until === last) break;
    day = addDays(until, 1);
  }
  return found;
}

/**
 * The requests for a period and the time right before it. A month that they share is asked for in two parts, so that no
 * record mixes days of both.
 */
export function comparedSegments(previous: TimePeriod, { start, end }: TimePeriod): RequestSegment[] {
  if (start === monthStart(start)) return segments(previous.start, end);
  return [...segments(previous.start, previous.end), ...segments(start, end)];
}

/** The points of a trend over a span of days. */
export function bucketsOf({ start, end }: TimePeriod, granularity: string): string[] {
  if (granularity === 'daily') return sequence(start, end, day => addDays(day, 1));
  return sequence(start.slice(0, 7), end.slice(0, 7), month => shiftMonth(month, 1).slice(0, 7));
}

/**
 * The points of a trend over a period and over the time right before it. A month that they share makes two points; the
 * earlier one is named by its last day.
 */
export function comparedBuckets(previous: TimePeriod, period: TimePeriod, granularity: string) {
  const [prev, curr] = [bucketsOf(previous, granularity), bucketsOf(period, granularity)];
  if (prev.at(-1) === curr[0]) prev[prev.length - 1] = previous.end;
  return { prev, curr };
}

/** The point of `comparedBuckets` that a bill belongs to, in a view by months. */
export function monthBucketOf(timestamp: string, prevBuckets: readonly string[]): string {
  const month = timestamp.slice(0, 7);
  return prevBuckets.find(bucket => bucket.startsWith(`${month}-`) && timestamp.slice(0, 10) <= bucket) ?? month;
}

/** The buckets by which a span is billed, up to today. The running month is one, too, where all of it is asked for. */
export function spanTimestamps(start: string, end: string): string[] {
  const now = today();
  return segments(start, end)
    .flatMap(({ granularity, ...span }) => bucketsOf(span, granularity))
    .filter(timestamp => timestamp <= now);
}

export function granularityOf(timestamp: string): Granularity {
  return timestamp.length >= 10 ? 'daily' : 'monthly';
}
