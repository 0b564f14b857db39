import { type BudgetAlertRule, BudgetService, type RuleFields } from '#page/api/BudgetService.ts';
import { changeStored } from '#page/api/changeStored.ts';

export const ALERT_RULES = 'budgetAlertRules';

/** A rule is always written whole: `change` is what the user has changed of it. */
export const changeAlertRule = ({ budgetId, id }: BudgetAlertRule, change: Partial<RuleFields>) =>
  changeStored(
    [ALERT_RULES, budgetId],
    async () => (await BudgetService.listBudgetAlertRules(budgetId)).data?.alertRules?.find(rule => rule.id === id),
    ({ thresholdPercentage, webhookId, webhookType, isEnabled }) => ({
      thresholdPercentage,
      webhookId,
      webhookType,
      isEnabled,
      ...change,
    }),
    request => BudgetService.updateBudgetAlertRule(budgetId, id, request),
  );
