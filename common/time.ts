/*
 * Words points in time for display, either as a local date and clock or as a distance from now.
 * Both relative forms decide for themselves what counts as now and leave the rest to `relative`,
 * which picks the unit and shares one cached formatter per locale.
 */
import { formatDate, pad } from './period.ts';

const NO_VALUE = '—';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const MONTH = 30 * DAY;
const YEAR = 365 * DAY;

/**
 * Kept per locale because building an Intl formatter costs far more than using it.
 */
const wordings = new Map<string, Intl.RelativeTimeFormat>();

function wording(locale: string): Intl.RelativeTimeFormat {
  let format = wordings.get(locale);
  if (!format) wordings.set(locale, (format = new Intl.RelativeTimeFormat(locale, { numeric: 'auto' })));
  return format;
}

/** "2024/01/05 13:04:05", in local time. */
export function formatDateTime(value?: string | null): string {
  if (!value) return NO_VALUE;
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) return value;
  const clock = [date.getHours(), date.getMinutes(), date.getSeconds()].map(pad).join(':');
  return `${formatDate(date).replaceAll('-', '/')} ${clock}`;
}

/** `seconds` from now, at least a minute away or counted as one. */
function relative(seconds: number, locale: string): string {
  const size = Math.abs(seconds);
  // The unit is chosen before rounding: 3599 s is still below an hour, so it becomes 60 minutes,
  // not 1 hour.
  const [unit, length] =
    size < HOUR
      ? (['minute', MINUTE] as const)
      : size < DAY
        ? (['hour', HOUR] as const)
        : size < MONTH
          ? (['day', DAY] as const)
          : size < YEAR
            ? (['month', MONTH] as const)
            : (['year', YEAR] as const);
  return wording(locale).format(Math.round(seconds / length), unit);
}

/** "5 minutes ago"; "now" for the first 45 seconds. */
export function formatRelativeTime(value?: string | null, locale = 'zh-CN'): string {
  if (!value) return NO_VALUE;
  const time = new Date(value).getTime();
  if (Number.isNaN(time)) return value;
  const seconds = Math.round((time - Date.now()) / 1000);
  // From 45 s on, 45 / 60 rounds to 1, so `relative` never has to word 0 minutes.
  return Math.abs(seconds) < 45 ? wording(locale).format(0, 'second') : relative(seconds, locale);
}

/** The short form of lists: "just now" for the first minute. */
export function timeAgo(time: number, language: string): string {
  const seconds = (time - Date.now()) / 1000;
  if (Math.abs(seconds) < MINUTE) return language.startsWith('zh') ? '刚刚' : 'just now';
  return relative(seconds, language);
}
