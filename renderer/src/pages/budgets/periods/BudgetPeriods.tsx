import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { shiftMonth } from '#common/period.ts';
import type { Budget, BudgetPeriod } from '#page/api/BudgetService.ts';
import { Button } from '#page/components/Button.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { MonthRangePicker } from '#page/components/MonthRangePicker.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { useToday } from '#page/components/useToday.ts';
import { findCurrentBudgetPeriod, hasOverlap, lastMonthOf, monthOf } from '../spending.ts';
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
  const today = useToday();
  const all = (budget.budgetPeriods ?? []).toSorted((a, b) => monthOf(a).localeCompare(monthOf(b)));
  const nextMonth = shiftMonth(today, 1).slice(0, 7);
  // Where this month has none either, the page says so.
  const isNextEmpty = findCurrentBudgetPeriod(all, today) && !findCurrentBudgetPeriod(all, nextMonth);
  const periods = all.filter(period => lastMonthOf(period) >= start && monthOf(period) <= end);
  // A quarter's budget is for all of its months, also those that lie beyond the range.
  const first = [start, ...periods.map(monthOf)].sort()[0]!;
  const last = [end, ...periods.map(lastMonthOf)].sort().at(-1)!;
  const currencies = [...new Set(periods.map(({ currency }) => currency))];
  const spending = useActualPaymentData(budget, [first, last], currencies.length ? currencies : [userCurrency]);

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
      <div className="flex min-h-10 items-center justify-end gap-3">
        {isNextEmpty && (
          <span className="mr-auto text-caption text-muted-foreground">
            {t('budget.period.nextMonthEmpty', { month: nextMonth })}
          </span>
        )}
        <Button variant="outline" size="sm" onClick={() => setEdited('new')}>
          <Plus aria-hidden />
          {t('budget.period.add')}
        </Button>
      </div>
      <BudgetPeriodsTable
        budget={budget}
        periods={periods}
        range={range}
        payments={spending.loading || spending.cause ? null : spending.payments}
        onEdit={setEdited}
        onAdd={() => setEdited('new')}
      />
      {edited && (
        <BudgetPeriodModal
          budget={budget}
          period={edited === 'new' ? undefined : edited}
          reveal={month =>
            (month < start || month > end) && setRange(month < start ? month : start, month > end ? month : end)
          }
          onClose={() => setEdited(null)}
        />
      )}
    </>
  );
}
