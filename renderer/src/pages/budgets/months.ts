import { monthEnd, pad, shiftMonth } from '#common/period.ts';

/** YYYY-MM for both ends. */
export type MonthRange = readonly [start: string, end: string];

/** A month and the six before it. */
export const initMonthRange = (month: string): MonthRange => [shiftMonth(`${month}-01`, -6).slice(0, 7), month];

/** Local midnight of a day as a time with its offset. */
export function formatISO(day: string): string {
  const [year, month, date] = day.split('-').map(Number) as [number, number, number];
  const ahead = -new Date(year, month - 1, date).getTimezoneOffset();
  const offset = Math.abs(ahead);
  return `${day}T00:00:00${ahead < 0 ? '-' : '+'}${pad(Math.floor(offset / 60))}:${pad(offset % 60)}`;
}

/** The bounds of a month's period. */
export const monthBounds = (month: string) => ({
  startDate: formatISO(`${month}-01`),
  endDate: formatISO(monthEnd(`${month}-01`)),
});

/** The month that a text names, or undefined. */
export const readMonth = (text: string | null): string | undefined =>
  text && /^\d{4}-(0[1-9]|1[0-2])/.test(text) ? text.slice(0, 7) : undefined;
