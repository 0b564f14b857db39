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

/** One bar for each month that has a budget or spending. */
export function chartPoints(
  periods: readonly BudgetPeriod[],
  payments: readonly ActualPayment[],
  currency: string,
): BudgetChartPoint[] {
  const own = payments.filter(payment => payment.currency === currency);
  const spent = Map.groupBy(own, ({ date }) => date.slice(0, 7));
  const months = new Set([...spent.keys(), ...periods.map(monthOf)]);
  return [...months].sort().map(month => {
    const budget = periods.find(period => monthOf(period) === month)?.amount ?? 0;
    const actual = (spent.get(month) ?? []).reduce((sum, { amount }) => sum + amount, 0);
    return { label: month, actual, budget, cap: Math.max(actual, budget, 1) };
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
