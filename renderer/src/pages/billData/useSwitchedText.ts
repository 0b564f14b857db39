import { useTranslation } from 'react-i18next';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { useToast } from '#page/components/useToast.tsx';

/** It takes longer to read than that something was saved. */
const READING_MS = 12_000;

/**
 * What is told once a price is switched on or off. One that has ended looks as if it could be switched off to tidy up, but
 * past bills are made with it.
 */
export function useSwitchedText(since: string) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const month = useCurrentMonth();
  return (_answer: unknown, on: boolean): string | null => {
    if (on || since.slice(0, 7) >= month) return t('management.saveSuccess');
    toast.info(t('management.pastBillsChanged'), READING_MS);
    return null;
  };
}
