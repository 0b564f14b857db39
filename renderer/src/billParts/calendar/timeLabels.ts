import { i18n } from '#page/config/i18n.ts';
import { OUR_YEARS } from '#page/components/longDates.ts';

function timeLabel(time: string, timeZone: string, zoneName: string): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return time;
  const twoDigits = {
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
    second: '2-digit',
  } as const;
  const format = new Intl.DateTimeFormat(i18n.language, {
    ...OUR_YEARS,
    year: 'numeric',
    ...twoDigits,
    hourCycle: 'h23',
    timeZone,
  });
  return `${format.format(date)} (${zoneName})`;
}

/** When a contract begins or ends, which providers state in UTC. */
export const contractTimeLabel = (time: string) => timeLabel(time, 'UTC', 'UTC');

/** When a service was used or paid for, which providers state in Chinese time. */
export const serviceTimeLabel = (time: string) => timeLabel(time, 'Asia/Shanghai', 'UTC+8');
