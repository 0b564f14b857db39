import type { Budget, BudgetPeriod } from '#page/api/BudgetService.ts';

export interface ActualPayment {
  /** The month that was billed. */
  date: string;
  amount: number;
  currency: string;
}

// A period is made of whole months. Its bounds are midnights where it was made, and may be written in any time zone: half
// a month further in, everybody finds the month that was meant.
const monthAt = (time: string, days: number) =>
  new Date(Date.parse(time) + days * 86_400_000).toISOString().slice(0, 7);
export const monthOf = ({ startDate }: Pick<BudgetPeriod, 'startDate'>) => monthAt(startDate, 14);
const lastMonthOf = ({ endDate }: Pick<BudgetPeriod, 'endDate'>) => monthAt(endDate, -13);

/** Whether a day or month, such as "2026-04", falls into a period. */
const holds = (period: BudgetPeriod, date: string) =>
  monthOf(period) <= date.slice(0, 7) && lastMonthOf(period) >= date.slice(0, 7);

export const findCurrentBudgetPeriod = (
  periods: readonly BudgetPeriod[] | null | undefined,
  today: string,
): BudgetPeriod | undefined => periods?.find(period => holds(period, today));

/** What was spent; undefined without a bill. */
export const sumPayments = (payments: readonly ActualPayment[]): number | undefined =>
  payments.length ? payments.reduce((sum, { amount }) => sum + amount, 0) : undefined;

/** What fell into a period. */
export const paymentsIn = (period: BudgetPeriod, payments: readonly ActualPayment[]): ActualPayment[] =>
  payments.filter(({ currency, date }) => currency === period.currency && holds(period, date));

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

const shareMonth = (one: BudgetPeriod, other: BudgetPeriod): boolean =>
  monthOf(one) <= lastMonthOf(other) && monthOf(other) <= lastMonthOf(one);

export const hasOverlap = (periods: readonly BudgetPeriod[]): boolean =>
  periods.some((one, index) => periods.slice(index + 1).some(other => shareMonth(one, other)));
