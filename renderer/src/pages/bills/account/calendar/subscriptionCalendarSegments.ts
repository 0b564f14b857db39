/*
 * Cuts a range of days, both ends included, into consecutive parts without gaps or overlap. Dates
 * stay strings and are compared as text, which follows the calendar only for zero-padded dates, so
 * both ends are checked first.
 */
import type { TimePeriod } from '#common/billRecords.ts';
import { addDays } from '#common/period.ts';

/** The longest range that the engine answers at once. */
const MAX_DAYS = 93;

/**
 * The pattern alone would accept 2025-02-30; a shift by zero days has to give the same text back.
 */
const isDay = (date: string) => /^\d{4}-\d{2}-\d{2}$/.test(date) && addDays(date, 0) === date;

export function subscriptionCalendarSegments(start: string, end: string): TimePeriod[] {
  if (!isDay(start) || !isDay(end)) throw new Error('Invalid calendar date');
  if (start > end) throw new Error('Invalid calendar range');
  const segments: TimePeriod[] = [];
  for (let first = start; first <= end; first = addDays(first, MAX_DAYS)) {
    // One less than the step, as the last day belongs to the part.
    const last = addDays(first, MAX_DAYS - 1);
    segments.push({ start: first, end: last < end ? last : end });
  }
  return segments;
}
