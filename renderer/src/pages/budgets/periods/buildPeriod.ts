import type { BudgetPeriod } from '#page/api/BudgetService.ts';
import { monthBounds } from '../months.ts';

interface PeriodChoice extends Pick<BudgetPeriod, 'amount' | 'currency'> {
  month: string;
  budgetId?: string;
  /** The period that is changed. */
  before?: BudgetPeriod | undefined;
}

/** One calendar month. The engine replaces the id of a new one. */
export function buildPeriod(choice: PeriodChoice): BudgetPeriod {
  const { month, amount, currency, budgetId = '', before } = choice;
  const now = new Date();
  return {
    id: before?.id ?? `temp-${now.getTime()}`,
    budgetId,
    ...monthBounds(month),
    amount,
    currency,
    createdAt: before?.createdAt ?? now.toISOString(),
    updatedAt: now.toISOString(),
    userId: before?.userId ?? '',
  };
}
