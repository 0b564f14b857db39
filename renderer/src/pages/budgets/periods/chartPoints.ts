import type { BudgetPeriod } from '#page/api/BudgetService.ts';
import { type ActualPayment, monthOf, sumPayments } from '../spending.ts';

export interface BudgetChartPoint {
  /** YYYY-MM. */
  label: string;
  /** Undefined without a bill. */
  actual: number | undefined;
  budget: number;
  currency: string;
  /** The bar's height: the taller of both. */
  cap: number;
}

/** One bar for each month that was billed, or else for each that has a budget, in the currency of its budget. */
export function chartPoints(
  periods: readonly BudgetPeriod[],
  payments: readonly ActualPayment[],
  currency: string,
): BudgetChartPoint[] {
  const months = new Set(payments.length ? payments.map(({ date }) => date.slice(0, 7)) : periods.map(monthOf));
  return [...months].sort().map(month => {
    const period = periods.find(each => monthOf(each) === month);
    const own = period?.currency ?? currency;
    const budget = period?.amount ?? 0;
    const actual = sumPayments(payments.filter(each => each.currency === own && each.date.startsWith(month)));
    return { label: month, actual, budget, currency: own, cap: Math.max(actual ?? 0, budget, 1) };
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
