import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Budget, BudgetPeriod } from '#page/api/BudgetService.ts';
import { Button } from '#page/components/Button.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { MonthRangePicker } from '#page/components/MonthRangePicker.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { hasOverlap, monthOf } from '../spending.ts';
import { useUserCurrency } from '../useUserCurrency.ts';
import { BudgetChart } from './BudgetChart.tsx';
import { BudgetPeriodModal } from './BudgetPeriodModal.tsx';
import { BudgetPeriodsTable } from './BudgetPeriodsTable.tsx';
import { useActualPaymentData } from './useActualPaymentData.ts';
import { useMonthRange } from './useMonthRange.ts';

/** A budget's months against what was spent in them. */
export function BudgetPeriods({ budget }: { budget: Budget }) {
  const { t } = useTranslation('budget');
  const userCurrency = useUserCurrency();
  const [range, setRange] = useMonthRange();
  const [edited, setEdited] = useState<BudgetPeriod | 'new' | null>(null);
  const [start, end] = range;
  const all = budget.budgetPeriods ?? [];
  const periods = all.filter(period => monthOf(period) >= start && monthOf(period) <= end);
  const currencies = [...new Set(periods.map(({ currency }) => currency))];
  const { targetId, targetType, rbacAccessId, attributes } = budget;
  const target = { targetId, targetType, rbacAccessId, attributes };
  const spending = useActualPaymentData(target, range, currencies.length ? currencies : [userCurrency]);

  return (
    <>
      {hasOverlap(all) && <FailureText className="mb-2">{t('budget.period.overlappingDates')}</FailureText>}
      <MonthRangePicker
        className="mb-3 ml-auto w-fit @min-[560px]:-mt-[38px]"
        startValue={start}
        endValue={end}
        onChange={setRange}
      />
      {spending.cause && (
        <div className="mb-3">
          <RefreshStatus refreshing={spending.loading} error={spending.cause} onRetry={spending.refresh} />
        </div>
      )}
      {spending.loading ? (
        <Skeleton className="h-[300px]" />
      ) : (
        <BudgetChart periods={periods} payments={spending.payments} />
      )}
      <div className="flex h-10 items-center justify-end">
        <Button variant="outline" size="sm" onClick={() => setEdited('new')}>
          <Plus aria-hidden />
          {t('budget.period.add')}
        </Button>
      </div>
      <BudgetPeriodsTable
        budget={budget}
        periods={periods}
        payments={spending.loading || spending.cause ? null : spending.payments}
        onEdit={setEdited}
        onAdd={() => setEdited('new')}
      />
      {edited && (
        <BudgetPeriodModal
          budget={budget}
          period={edited === 'new' ? undefined : edited}
          // What was just made must be seen.
          onSaved={month =>
            (month < start || month > end) && setRange(month < start ? month : start, month > end ? month : end)
          }
          onClose={() => setEdited(null)}
        />
      )}
    </>
  );
}
