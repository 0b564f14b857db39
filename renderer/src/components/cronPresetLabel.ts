/*
 * Puts a cron schedule into a translated phrase, hourly, daily or monthly, each with an English
 * default that is built from the same parts.
 */
import { parseCronSpec } from '#common/cron.ts';
import { pad } from '#common/period.ts';
import { i18n } from '../config/i18n.ts';

/** A sync schedule in words. */
export function cronPresetLabel(spec: string | undefined): string {
  const { minute, hour, day } = parseCronSpec(spec);
  const padded = pad(Number(minute));
  // The hour is looked at first: with "*" there the schedule reads as hourly, whatever the day
  // says.
  if (hour === '*') {
    return i18n.t('account:cron.everyHourAtMinute', { minute, defaultValue: `every hour at :${padded}` });
  }
  const time = `${pad(Number(hour))}:${padded}`;
  if (day === '*') return i18n.t('account:cron.dailyAt', { time, defaultValue: `daily at ${time}` });
  return i18n.t('account:cron.monthlyOnDayAt', { day, time, defaultValue: `monthly on day ${day} at ${time}` });
}
