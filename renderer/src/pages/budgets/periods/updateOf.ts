import type { Budget, BudgetUpdate } from '#page/api/BudgetService.ts';

/** A budget is always written whole, all its periods included. */
export const updateOf = ({ id, userId: _user, currentPeriodSpending: _spent, ...fields }: Budget): BudgetUpdate => ({
  ...fields,
  budgetId: id,
  periodType: fields.periodType || 'monthly',
});
