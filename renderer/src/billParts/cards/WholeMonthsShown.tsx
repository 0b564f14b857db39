import { Info } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { PeriodKey } from '#common/period.ts';
import { usePeriodLabel } from '#page/components/period/usePeriodLabel.ts';

/** Above a bill whose provider knows months alone, for a period that cuts some: which part of it is shown. */
export function WholeMonthsShown({ months }: { months: PeriodKey }) {
  const { t } = useTranslation('bills');
  const periodLabel = usePeriodLabel();
  return (
    <p className="flex items-center gap-2 text-caption text-muted-foreground">
      <Info aria-hidden className="size-3.5 shrink-0" />
      {t('billOverview.monthlyOnly.monthsShown', { period: periodLabel(months) })}
    </p>
  );
}
