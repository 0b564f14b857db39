import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';

interface PastBillsChangeProps {
  /** The first day of the price. */
  since: string;
  /** It gets another value, where it would else be deleted. */
  edited?: boolean;
}

/** Stands where a price is deleted or edited. One that has ended looks as if nothing needed it any more, but past bills are made with it. */
export function PastBillsChange({ since, edited = false }: PastBillsChangeProps) {
  const { t } = useTranslation('bills');
  if (since.slice(0, 7) >= useCurrentMonth()) return null;
  return (
    <p className={cn('text-warning-ink', edited && 'text-caption')}>
      {t(edited ? 'management.pastBillsFollow' : 'management.pastBillsChange')}
    </p>
  );
}
