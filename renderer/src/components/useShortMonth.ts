import { useTranslation } from 'react-i18next';
import { monthName } from './longDates.ts';

/** Names the month of a day in the interface language's short form. */
export function useShortMonth(): (date: string) => string {
  const { i18n } = useTranslation();
  return date => monthName(date, i18n.language, 'short');
}
