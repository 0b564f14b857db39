import { useTranslation } from 'react-i18next';

/** The last day that every month has. */
const LAST_OF_ALL = 28;

/** Says of a monthly schedule that some months don't have its day. */
export function ShortMonths({ day }: { day: number }) {
  const { t } = useTranslation('account');
  return (
    day > LAST_OF_ALL && <p className="basis-full text-caption text-warning-ink">{t('cron.shortMonths', { day })}</p>
  );
}
