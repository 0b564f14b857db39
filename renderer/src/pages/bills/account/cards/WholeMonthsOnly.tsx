import { useTranslation } from 'react-i18next';
import { StatePanel } from '#page/components/StatePanel.tsx';

/** In place of a bill whose provider knows months alone, for a period that cuts one: a sum of zero would look true. */
export function WholeMonthsOnly() {
  const { t } = useTranslation('bills');
  return (
    <StatePanel
      title={t('billOverview.monthlyOnly.title')}
      description={t('billOverview.monthlyOnly.rangeUnavailable')}
    />
  );
}
