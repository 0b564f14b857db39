import type { BudgetPeriod } from '#page/api/BudgetService.ts';
import { type ActualPayment, holds, monthOf, monthsText, sumPayments } from '../spending.ts';

export interface BudgetChartPoint {
  /** Its month or months. */
  label: string;
  /** Undefined while there is no bill. */
  actual: number | undefined;
  budget: number;
  currency: string;
  /** More was spent than is known. */
  lacksBills: boolean;
  /** The bar's height: the taller of both. */
  cap: number;
}

/** One bar for each period, and for each other month that has spending, in the currency of its budget. */
export function chartPoints(
  periods: readonly BudgetPeriod[],
  payments: readonly ActualPayment[],
  currency: string,
  lacksBills: (payments: readonly ActualPayment[]) => boolean,
): BudgetChartPoint[] {
  const others = payments.filter(({ amount, date }) => amount !== null && !periods.some(period => holds(period, date)));
  const months = new Set([...others.map(({ date }) => date.slice(0, 7)), ...periods.map(monthOf)]);
  return [...months].sort().map(month => {
    const period = periods.find(each => monthOf(each) === month);
    const own = period?.currency ?? currency;
    const budget = period?.amount ?? 0;
    const spent = (
      period ? payments.filter(({ date }) => holds(period, date)) : others.filter(({ date }) => date.startsWith(month))
    ).filter(payment => payment.currency === own);
    const actual = sumPayments(spent);
    return {
      label: period ? monthsText(period) : month,
      actual,
      budget,
      currency: own,
      lacksBills: lacksBills(spent),
      cap: Math.max(actual ?? 0, budget, 1),
    };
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
