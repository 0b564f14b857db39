import { pad } from '#common/period.ts';

// The month and day labels of all pickers: Chinese forms for Chinese, English ones for every other language.

export function isZhLang(language: string): boolean {
  return language.startsWith('zh');
}

export interface YearMonth {
  year: number;
  /** 1 to 12 */
  month: number;
}

/** The year and month of a text YYYY-MM; nothing for any other text. */
export function parseMonth(value: string | null | undefined): YearMonth | null {
  const [, year, month] = /^(\d{4})-(\d{2})$/.exec(value ?? '') ?? [];
  return year ? { year: Number(year), month: Number(month) } : null;
}

/** The parts of a text YYYY-MM-DD; nothing for any other text. */
export function parseDay(value: string | null | undefined): (YearMonth & { day: number }) | null {
  const [, month, day] = /^(\d{4}-\d{2})-(\d{2})$/.exec(value ?? '') ?? [];
  return month ? { ...parseMonth(month)!, day: Number(day) } : null;
}

export function monthText({ year, month }: YearMonth): string {
  return `${String(year).padStart(4, '0')}-${pad(month)}`;
}

/** Months as whole numbers, one apart. */
export function monthIndexOf(year: number, month: number): number {
  return year * 12 + month - 1;
}

export function monthOfIndex(index: number): YearMonth {
  const year = Math.floor(index / 12);
  return { year, month: index - year * 12 + 1 };
}

// A format keeps the time zone in which it was made, and the user may travel.
const shortMonth = new Intl.DateTimeFormat('en-US', { month: 'short', timeZone: 'UTC' });
const mediumDate = new Intl.DateTimeFormat('en-US', { dateStyle: 'medium', timeZone: 'UTC' });

export function monthShort(month: number, language: string): string {
  return isZhLang(language) ? `${month}月` : shortMonth.format(Date.UTC(2000, month - 1, 1));
}

export function monthYearLabel(year: number, month: number, language: string): string {
  return isZhLang(language) ? `${year}年${month}月` : `${monthShort(month, language)} ${year}`;
}

/** The label of a month that is written YYYY-MM; any other text stays. */
export function monthLabel(value: string, language: string): string {
  const month = parseMonth(value);
  return month ? monthYearLabel(month.year, month.month, language) : value;
}

export function dayLabel(year: number, month: number, day: number, language: string): string {
  return isZhLang(language) ? `${year}年${month}月${day}日` : mediumDate.format(Date.UTC(year, month - 1, day));
}

/** Monday first. */
export function weekdayLabels(language: string): readonly string[] {
  return isZhLang(language) ? ['一', '二', '三', '四', '五', '六', '日'] : ['Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa', 'Su'];
}

/** How many cells of the first week belong to the month before. */
export function leadingBlanks(year: number, month: number): number {
  return (new Date(year, month - 1, 1).getDay() + 6) % 7;
}

export function daysInMonth(year: number, month: number): number {
  return new Date(year, month, 0).getDate();
}
