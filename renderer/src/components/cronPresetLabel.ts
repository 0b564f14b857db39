import { isToldByParts, parseCronSpec } from '#common/cron.ts';
import { pad } from '#common/period.ts';
import { i18n } from '../config/i18n.ts';

/** A sync schedule in words; the text itself where it says more than the words can. */
export function cronPresetLabel(spec: string | undefined): string {
  if (spec && !isToldByParts(spec)) return spec.trim();
  const parts = parseCronSpec(spec);
  const [day, minute] = [Number(parts.day), pad(Number(parts.minute))];
  if (parts.hour === '*') {
    const everyHour = `every hour at :${minute}`;
    if (parts.day === '*') return i18n.t('account:cron.everyHourAtMinute', { minute, defaultValue: everyHour });
    const defaultValue = `monthly on day ${day}, ${everyHour}`;
    return i18n.t('account:cron.monthlyOnDayEveryHour', { day, minute, defaultValue });
  }
  const time = `${pad(Number(parts.hour))}:${minute}`;
  if (parts.day === '*') return i18n.t('account:cron.dailyAt', { time, defaultValue: `daily at ${time}` });
  return i18n.t('account:cron.monthlyOnDayAt', { day, time, defaultValue: `monthly on day ${day} at ${time}` });
}
