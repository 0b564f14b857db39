import type { TimePeriod } from '#common/billRecords.ts';
import { isWholeMonths } from '#common/period.ts';

/** A range as the engine is best asked for it: by months where it is made of whole ones, else by days. */
export function billedRange({ start, end }: TimePeriod): TimePeriod {
  return isWholeMonths(start, end) ? { start: start.slice(0, 7), end: end.slice(0, 7) } : { start, end };
}
