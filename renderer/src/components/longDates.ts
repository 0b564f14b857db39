import { parse } from '#common/period.ts';

/** "5 June 2026", as the language writes it. */
export function longDay(date: string, language: string): string {
  return new Intl.DateTimeFormat(language, { year: 'numeric', month: 'long', day: 'numeric' }).format(parse(date));
}

/** The month of a day or of a text YYYY-MM: "June 2026". */
export function longMonth(date: string, language: string): string {
  return new Intl.DateTimeFormat(language, { year: 'numeric', month: 'long' }).format(parse(`${date.slice(0, 7)}-01`));
}
