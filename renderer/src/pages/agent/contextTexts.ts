import type { TFunction } from 'i18next';

const HOUR = 60;
const DAY = 24 * HOUR;

type Translate = TFunction<'agent'>;

/** The length of a usage window, of which there may be none: "5h window". */
export function windowLabel(t: Translate, minutes?: number): string {
  if (!minutes) return t('context.usage');
  let value = `${minutes}${t('context.minute')}`;
  if (minutes % DAY === 0) value = `${minutes / DAY}${t('context.day')}`;
  else if (minutes % HOUR === 0) value = `${minutes / HOUR}${t('context.hour')}`;
  return t('context.windowOf', { value });
}

/** How long a usage window still lasts; `resetsAt` in seconds since the epoch. */
export function fmtReset(t: Translate, resetsAt?: number | string, now = Date.now()): string {
  if (!Number(resetsAt)) return '';
  const minutes = (Number(resetsAt) - Math.floor(now / 1000)) / 60;
  if (minutes <= 0) return t('context.resettingSoon');
  let value = `${Math.max(1, Math.floor(minutes))}${t('context.minute')}`;
  if (minutes >= DAY) value = `${Math.floor(minutes / DAY)}${t('context.day')}`;
  else if (minutes >= HOUR) value = `${Math.floor(minutes / HOUR)}${t('context.hour')}`;
  return t('context.remaining', { value });
}
