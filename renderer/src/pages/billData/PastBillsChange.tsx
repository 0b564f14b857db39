import { useTranslation } from 'react-i18next';
import { useCurrentMonth } from '#page/components/useToday.ts';

/** Stands where a price is deleted. One that has ended looks as if nothing needed it any more, but past bills are made with it. */
export function PastBillsChange({ since }: { since: string }) {
  const { t } = useTranslation('bills');
  if (since.slice(0, 7) >= useCurrentMonth()) return null;
  return <p className="text-warning-ink">{t('management.pastBillsChange')}</p>;
}
