/*
 * Turns the feed's time strings into text: a local date, the length of an incident and the age of
 * the feed. The last two round to whole minutes first and then choose the unit, so 59.5 minutes
 * already count as an hour.
 */
import type { TFunction } from 'i18next';
import { OUR_YEARS } from '#page/components/longDates.ts';

const MINUTE = 60_000;
const HOUR_MINUTES = 60;
const DAY_MINUTES = 1440;

export function incidentDate(time: string, language: string): string {
  const date = new Date(time);
  // `format` throws a RangeError on an invalid date; the raw text is shown instead.
  if (Number.isNaN(date.getTime())) return time;
  return new Intl.DateTimeFormat(language, {
    ...OUR_YEARS,
    year: 'numeric',
    month: 'short',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  }).format(date);
}

/** How long an incident lasted. */
export function durationText(start: string, end: string, t: TFunction<'bills'>): string {
  // An end before its start counts as 0 minutes.
  const minutes = Math.max(0, Math.round((Date.parse(end) - Date.parse(start)) / MINUTE));
  if (minutes < HOUR_MINUTES) return t('cloudHealthWeb.durMin', { n: minutes });
  // Sixths of an hour's tenths: 89 minutes / 6 rounds to 15, which gives 1.5 hours.
  if (minutes < 2 * DAY_MINUTES) return t('cloudHealthWeb.durHour', { n: Math.round(minutes / 6) / 10 });
  return t('cloudHealthWeb.durDay', { n: Math.round(minutes / DAY_MINUTES) });
}

/** How old the feed is. */
export function ageText(time: string, now: number, t: TFunction<'bills'>): string {
  // A time ahead of `now` gives a negative number and so ends as `justNow`.
  const minutes = Math.round((now - Date.parse(time)) / MINUTE);
  if (minutes < 1) return t('cloudHealthWeb.justNow');
  if (minutes < HOUR_MINUTES) return t('cloudHealthWeb.minAgo', { n: minutes });
  return t('cloudHealthWeb.hourAgo', { n: Math.round(minutes / HOUR_MINUTES) });
}
