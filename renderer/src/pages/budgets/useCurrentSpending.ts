import { useQueries } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { Budget } from '#page/api/BudgetService.ts';
import { useToday } from '#page/components/useToday.ts';
import { paymentsQuery } from './periods/useActualPaymentData.ts';
import { calculateActualSpendingForPeriods, findCurrentBudgetPeriod, lastMonthOf, monthOf } from './spending.ts';

const HOUR = 3_600_000;

/** Whether another month has begun, or still lasts, somewhere on earth. */
function isMonthTurning(now = Date.now()): boolean {
  const monthAt = (hours: number) => new Date(now + hours * HOUR).toISOString().slice(0, 7);
  return monthAt(-12) !== monthAt(14);
}

/**
 * The budgets with what was spent in the period that is the current one here. While months turn, the engine may still, or
 * already, count another one; and its 0 may stand for a month without a bill. The bills themselves tell then.
 */
export function useCurrentSpending(budgets: readonly Budget[]): readonly Budget[] {
  const today = useToday();
  const isTurning = isMonthTurning();
  const doubtful = useMemo(
    () =>
      budgets.flatMap(({ currentPeriodSpending: spent, ...budget }) => {
        const period = findCurrentBudgetPeriod(budget.budgetPeriods, today);
        return period && spent !== null && (isTurning || !spent) ? [{ budget, period }] : [];
      }),
    [budgets, today, isTurning],
  );
  const amounts = useQueries({
    queries: doubtful.map(({ budget, period }) =>
      paymentsQuery(budget, [monthOf(period), lastMonthOf(period)], period.currency),
    ),
    combine: reads =>
      reads.map(({ data }, index) => {
        const { period } = doubtful[index]!;
        return calculateActualSpendingForPeriods([period], data ?? []).get(period.id) ?? null;
      }),
  });
  return useMemo(() => {
    if (!doubtful.length) return budgets;
    const spent = new Map(doubtful.map(({ budget }, index) => [budget.id, amounts[index] ?? null]));
    return budgets.map(budget =>
      spent.has(budget.id) ? { ...budget, currentPeriodSpending: spent.get(budget.id)! } : budget,
    );
  }, [budgets, doubtful, amounts]);
}
