import { useTranslation } from 'react-i18next';
import { supportsDailyCostData, wholeMonthsOf } from '#common/estimates.ts';
import { isWholeMonths } from '#common/period.ts';
import { usePeriodLabel } from '#page/components/period/usePeriodLabel.ts';
import { inWholeMonths } from '../dashboardPeriod.ts';
import type { PanelRange } from '../data/PanelChartModel.ts';

/** What a panel of an account that is billed by the month says of a range that cuts months: it has nothing of these. */
export function useMonthlyOnlyHint(accountType: string | undefined, range: PanelRange): string | undefined {
  const { t } = useTranslation('bills');
  const periodLabel = usePeriodLabel();
  const { from, to } = inWholeMonths(range);
  if (supportsDailyCostData(accountType) || isWholeMonths(from, to)) return undefined;
  const months = wholeMonthsOf(`${from}~${to}`, accountType);
  return months
    ? t('billOverview.monthlyOnly.monthsOnly', { period: periodLabel(months) })
    : t('billOverview.monthlyOnly.rangeUnavailable');
}
