import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { parse, parsePeriod, type PeriodKey } from '#common/period.ts';
import { isZhLang } from '../dateLabels.ts';
import { monthName, OUR_YEARS } from '../longDates.ts';
import { useToday } from '../useToday.ts';

/** Where people write the month before the day, 3/5 is no other day. */
export const isMonthFirst = (language: string) => /^(zh|ja|ko|en)\b/.test(language);

const shortDay = (language: string) => new Intl.DateTimeFormat(language, { month: 'short', day: 'numeric' });

/** The month and day of a date: 3/5, or "5 mars" where that would be the third of May. */
export function md(date: string, language: string): string {
  if (isMonthFirst(language)) return `${Number(date.slice(5, 7))}/${Number(date.slice(8, 10))}`;
  return shortDay(language).format(parse(date));
}

export function mdSpan(start: string, end: string, language: string, joint = ' – '): string {
  // Days of one month share its name: "21–27 déc."
  if (!isMonthFirst(language) && start.slice(0, 7) === end.slice(0, 7)) {
    return shortDay(language).formatRange(parse(start), parse(end));
  }
  return md(start, language) + joint + md(end, language);
}

/** The one label that a period has in all views. */
export function usePeriodLabel(): (key: PeriodKey) => string {
  const { t, i18n } = useTranslation('bills');
  const language = i18n.language;
  const thisYear = useToday().slice(0, 4);
  return useCallback(
    key => {
      const { key: normalized, kind, start, end, year } = parsePeriod(key);
      const text = (name: string, values: Record<string, string | number>) => t(`billOverview.period.${name}`, values);
      switch (kind) {
        case 'day':
          return dayText(start, language, thisYear);
        case 'month':
          return text('month', { y: start.slice(0, 4), m: monthText(start, language) });
        case 'week':
          return text('week', { range: spanText(start, end, language, thisYear), w: Number(normalized.slice(6)) });
        case 'quarter':
          return text('quarter', { y: year, q: normalized.slice(6) });
        case 'year':
          return text('year', { y: year });
        case 'last':
          return text('last', { n: Number(/\d+/.exec(normalized)![0]) });
        case 'range':
          return spanText(start, end, language, thisYear, ' ~ ');
      }
    },
    [t, language, thisYear],
  );
}

/** Days of other years name them. */
function spanText(start: string, end: string, language: string, thisYear: string, joint?: string): string {
  if (start.startsWith(thisYear) && end.startsWith(thisYear)) return mdSpan(start, end, language, joint);
  const format = new Intl.DateTimeFormat(language, { ...OUR_YEARS, year: 'numeric', month: 'short', day: 'numeric' });
  return format.formatRange(parse(start), parse(end));
}

function dayText(date: string, language: string, thisYear: string): string {
  const format: Intl.DateTimeFormatOptions = { ...OUR_YEARS, month: 'short', day: 'numeric' };
  if (date.slice(0, 4) !== thisYear) format.year = 'numeric';
  return new Intl.DateTimeFormat(language, format).format(parse(date));
}

/** Chinese writes a month as a number, other languages as a name. */
function monthText(date: string, language: string): string {
  if (isZhLang(language)) return String(Number(date.slice(5, 7)));
  return monthName(date, language, 'long');
}
