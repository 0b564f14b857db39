import { parse } from '#common/period.ts';

/** Thai would count its own years, beside bills that count ours. */
export const OUR_YEARS = { calendar: 'gregory' } as const;

/** "5 June 2026", as the language writes it. */
export function longDay(date: string, language: string): string {
  const format = { year: 'numeric', month: 'long', day: 'numeric' } as const;
  return new Intl.DateTimeFormat(language, { ...OUR_YEARS, ...format }).format(parse(date));
}

/** The month of a day or of a text YYYY-MM: "June 2026". */
export function longMonth(date: string, language: string): string {
  const format = { year: 'numeric', month: 'long' } as const;
  return new Intl.DateTimeFormat(language, { ...OUR_YEARS, ...format }).format(parse(`${date.slice(0, 7)}-01`));
}

/** The name of a day's month as it stands within a text. Vietnamese would write it as the beginning of one. */
export function monthName(date: string, language: string, month: 'long' | 'short'): string {
  const name = new Intl.DateTimeFormat(language, { month }).format(parse(date));
  return language === 'vi' ? name.toLowerCase() : name;
}
