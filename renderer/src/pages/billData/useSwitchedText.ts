import { useTranslation } from 'react-i18next';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { useToast } from '#page/components/useToast.tsx';

/** It takes longer to read than that something was saved. */
const READING_MS = 12_000;

/**
 * Tells who has switched off a price that past bills change with it: once it has ended, it looks as if it could be tidied up.
 * False if there are none since its first day.
 */
export function useTellOfPastBills() {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const month = useCurrentMonth();
  return (since: string): boolean => {
    if (since.slice(0, 7) >= month) return false;
    toast.info(t('management.pastBillsChanged'), READING_MS);
    return true;
  };
}

/** What is told once a price is switched on or off. */
export function useSwitchedText(since: string) {
  const { t } = useTranslation('bills');
  const tellOfPastBills = useTellOfPastBills();
  return (_answer: unknown, on: boolean) => (!on && tellOfPastBills(since) ? null : t('management.saveSuccess'));
}
