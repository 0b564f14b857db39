import { useQueries } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { Budget } from '#page/api/BudgetService.ts';
import { useStoppedAccounts } from '#page/billParts/slice/useLateAccounts.ts';
import { useToday } from '#page/components/useToday.ts';
import { paymentsQuery } from './periods/useActualPaymentData.ts';
import {
  type CurrentBudget,
  findCurrentBudgetPeriod,
  lastMonthOf,
  matchesNothing,
  monthOf,
  paymentsIn,
  sumPayments,
  usedUnpaid,
} from './spending.ts';
import { useLacksBills } from './useLacksBills.ts';

const HOUR = 3_600_000;

/** Whether another month has begun, or still lasts, somewhere on earth. */
function isMonthTurning(now = Date.now()): boolean {
  const monthAt = (hours: number) => new Date(now + hours * HOUR).toISOString().slice(0, 7);
  return monthAt(-12) !== monthAt(14);
}

/**
 * The budgets with what was spent in the period that is the current one here. While months turn, the engine may still, or
 * already, count another one; its 0 may stand for a month without a bill; and bills may be missing. The bills themselves tell
 * then.
 */
export function useCurrentSpending(budgets: readonly Budget[]): readonly CurrentBudget[] {
  const today = useToday();
  const stopped = useStoppedAccounts();
  const lacksBills = useLacksBills();
  const isTurning = isMonthTurning();
  const doubtful = useMemo(
    () =>
      budgets.flatMap(({ currentPeriodSpending: spent, ...budget }) => {
        const period = findCurrentBudgetPeriod(budget.budgetPeriods, today);
        if (!period || spent === null) return [];
        const mayLackBills =
          monthOf(period) < today.slice(0, 7) ||
          // An organisation may hold accounts that are no longer shared, of which its bills alone know.
          budget.targetType === 'unit' ||
          stopped?.has(budget.targetId);
        // What only may lack something shows as it is until that is known.
        const isWrong = isTurning || !spent;
        return isWrong || mayLackBills ? [{ budget, period, isWrong }] : [];
      }),
    [budgets, today, isTurning, stopped],
  );
  const payments = useQueries({
    queries: doubtful.map(({ budget, period }) =>
      paymentsQuery(budget, [monthOf(period), lastMonthOf(period)], period.currency),
    ),
    combine: reads =>
      reads.map(({ data }, index) => {
        const { period, isWrong } = doubtful[index]!;
        return data || isWrong ? paymentsIn(period, data ?? []) : null;
      }),
  });
  return useMemo(() => {
    if (!doubtful.length) return budgets;
    const known = new Map(
      doubtful.map(({ budget }, index) => {
        const own = payments[index];
        if (!own) return [budget.id, own];
        const known = {
          currentPeriodSpending: sumPayments(own) ?? null,
          lacksBills: lacksBills(own),
          invoiced: usedUnpaid(own),
          matchesNothing: matchesNothing(budget, own),
        };
        return [budget.id, known];
      }),
    );
    return budgets.map(budget => ({ ...budget, ...known.get(budget.id) }));
  }, [budgets, doubtful, payments, lacksBills]);
}
