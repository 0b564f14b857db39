import { addDays, parse } from '#common/period.ts';

const A_MONDAY = '2024-01-01';

/** The days of the week as the language names them, Monday first. */
export function weekdayNames(language: string, weekday: 'narrow' | 'short'): string[] {
  const format = new Intl.DateTimeFormat(language, { weekday });
  return Array.from({ length: 7 }, (_, day) => format.format(parse(addDays(A_MONDAY, day))));
}
