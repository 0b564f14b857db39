import { shiftMonth } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';
import type { BudgetPeriod } from '#page/api/BudgetService.ts';
import { monthBounds } from '../months.ts';
import { lastMonthOf, monthOf } from '../spending.ts';

interface PeriodChoice extends Pick<BudgetPeriod, 'amount' | 'currency'> {
  /** The first one. */
  month: string;
  budgetId?: string;
  /** The period that is changed. */
  before?: BudgetPeriod | undefined;
  now?: Date;
}

/** One calendar month; a quarter or year that is changed stays as long as it is. The engine replaces the id of a new one. */
export function buildPeriod(choice: PeriodChoice): BudgetPeriod {
  const { month, amount, currency, budgetId = '', before, now = new Date() } = choice;
  const more = before ? bucketsOf({ start: monthOf(before), end: lastMonthOf(before) }, 'monthly').length - 1 : 0;
  return {
    id: before?.id ?? `temp-${now.getTime()}`,
    budgetId,
    ...monthBounds(month, shiftMonth(`${month}-01`, more).slice(0, 7)),
    amount,
    currency,
    createdAt: before?.createdAt ?? now.toISOString(),
    updatedAt: now.toISOString(),
    userId: before?.userId ?? '',
  };
}
