import type { CronParts } from '#common/cron.ts';
import { pad } from '#common/period.ts';
import { i18n } from '../config/i18n.ts';

/** A sync schedule in words. */
export function cronPresetLabel({ minute, hour, day }: CronParts): string {
  if (hour === '*') {
    const defaultValue = `every hour at :${minute.padStart(2, '0')}`;
    return i18n.t('account:cron.everyHourAtMinute', { minute: Number(minute), defaultValue });
  }
  const time = `${pad(Number(hour))}:${pad(Number(minute))}`;
  if (day === '*') return i18n.t('account:cron.dailyAt', { time, defaultValue: `daily at ${time}` });
  const defaultValue = `monthly on day ${day} at ${time}`;
  return i18n.t('account:cron.monthlyOnDayAt', { day: Number(day), time, defaultValue });
}
