import type { BudgetPeriod } from '#page/api/BudgetService.ts';
import { type ActualPayment, monthOf } from '../spending.ts';

export interface BudgetChartPoint {
  /** YYYY-MM. */
  label: string;
  actual: number;
  budget: number;
  /** The bar's height: the taller of both. */
  cap: number;
}

const point = (label: string, actual: number, budget: number): BudgetChartPoint => ({
  label,
  actual,
  budget,
  cap: Math.max(actual, budget, 1),
});

/** One bar a month: those with spending, or all periods while there is none. */
export function chartPoints(
  periods: readonly BudgetPeriod[],
  payments: readonly ActualPayment[],
  currency: string,
): BudgetChartPoint[] {
  const own = payments.filter(payment => payment.currency === currency);
  if (!own.length) {
    return periods
      .map(period => point(monthOf(period), 0, period.amount))
      .sort((one, other) => (one.label < other.label ? -1 : 1));
  }
  const months = Map.groupBy(own, ({ date }) => date.slice(0, 7));
  return [...months.keys()].sort().map(month => {
    const budget = periods.find(period => monthOf(period) === month)?.amount ?? 0;
    return point(
      month,
      months.get(month)!.reduce((sum, { amount }) => sum + amount, 0),
      budget,
    );
  });
}

export const GREEN = '#16a34a';
const AMBER = '#f59e0b';
const RED = '#dc2626';
export const BUDGET_LINE = '#2563eb';

export function utilColor(actual: number, budget: number): string {
  const usage = budget > 0 ? (actual / budget) * 100 : 0;
  return usage >= 100 ? RED : usage >= 80 ? AMBER : GREEN;
}
