import type { Budget, BudgetPeriod } from '#page/api/BudgetService.ts';

export interface ActualPayment {
  /** The month or day that was billed. */
  date: string;
  amount: number;
  currency: string;
}

// A period's bounds are dates, whatever time and offset stand behind them: comparing moments would move months about
// for people in other time zones, and leave the last day out.
const dayOf = (text: string) => text.slice(0, 10);
export const monthOf = ({ startDate }: Pick<BudgetPeriod, 'startDate'>) => startDate.slice(0, 7);

export function findCurrentBudgetPeriod(
  periods: readonly BudgetPeriod[] | null | undefined,
  today: string,
): BudgetPeriod | undefined {
  return periods?.find(({ startDate, endDate }) => dayOf(startDate) <= today && dayOf(endDate) >= today);
}

/** What fell into each period, by its id. */
export function calculateActualSpendingForPeriods(
  periods: readonly BudgetPeriod[],
  payments: readonly ActualPayment[],
): Map<string, number> {
  const firstDay = ({ date }: ActualPayment) => (date.length === 7 ? `${date}-01` : dayOf(date));
  return new Map(
    periods.map(({ id, startDate, endDate, currency }) => [
      id,
      payments
        .filter(payment => payment.currency === currency)
        .filter(payment => firstDay(payment) >= dayOf(startDate) && firstDay(payment) <= dayOf(endDate))
        .reduce((sum, { amount }) => sum + amount, 0),
    ]),
  );
}

export const calculateBudgetUsagePercentage = (actual: number, budget: number): number =>
  budget === 0 ? 0 : (actual / budget) * 100;

export type BudgetStatus = 'healthy' | 'on-track' | 'warning' | 'over-budget' | 'no-period' | 'unknown';

/** How much of today's period is spent, in percent; null where nobody knows, undefined without such a period. */
export type Usage = number | null | undefined;

export function usageStatus(usage: Usage): BudgetStatus {
  if (usage === undefined) return 'no-period';
  if (usage === null) return 'unknown';
  return usage >= 100 ? 'over-budget' : usage >= 80 ? 'warning' : usage >= 50 ? 'on-track' : 'healthy';
}

export function usageOf({ budgetPeriods, currentPeriodSpending: spent }: Budget, today: string): Usage {
  const current = findCurrentBudgetPeriod(budgetPeriods, today);
  return current && (spent === null ? null : calculateBudgetUsagePercentage(spent, current.amount));
}

export const statusKeyFor = (budget: Budget, today: string): BudgetStatus => usageStatus(usageOf(budget, today));

/** Two periods that share a day. */
export const hasOverlap = (periods: readonly BudgetPeriod[]): boolean =>
  periods.some((one, index) =>
    periods
      .slice(index + 1)
      .some(other => dayOf(one.startDate) <= dayOf(other.endDate) && dayOf(other.startDate) <= dayOf(one.endDate)),
  );
