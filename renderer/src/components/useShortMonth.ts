import { useTranslation } from 'react-i18next';
import { parse } from '#common/period.ts';

/** Names the month of a day in the interface language's short form. */
export function useShortMonth(): (date: string) => string {
  const { i18n } = useTranslation();
  const format = new Intl.DateTimeFormat(i18n.language, { month: 'short' });
  return date => format.format(parse(date));
}
