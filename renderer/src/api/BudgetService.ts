import { pathTo } from '#common/pathTo.ts';
import type { DimensionFilter } from '#common/billRecords.ts';
import { filled, put, read, remove, write } from './engineCalls.ts';

export interface BudgetPeriod {
  id: string;
  budgetId: string;
  /** Local midnight of the month's first and last day, in any time zone: `monthOf` reads the month. */
  startDate: string;
  endDate: string;
  amount: number;
  currency: string;
  createdAt: string;
  updatedAt: string;
  userId: string;
}

export type BudgetTargetType = 'account' | 'unit';

/** Of an account target the first five, of a cost centre the others. */
export interface BudgetAttributes {
  displayName?: string;
  accountType?: string;
  dimensions?: DimensionFilter[];
  /** The stored record has the plural; bills are asked with the singular. */
  tags?: DimensionFilter;
  domainId?: string;
  domainName?: string;
  unitPath?: string;
  rulesetId?: string;
  rulesetName?: string;
}

export interface BudgetTarget {
  /** Empty for a whole organisation. */
  targetId: string;
  targetType: BudgetTargetType;
  rbacAccessId: string;
  attributes: BudgetAttributes;
}

export interface Budget extends BudgetTarget {
  id: string;
  userId: string;
  name: string;
  type: string;
  budgetPeriods: BudgetPeriod[];
  periodType: string;
  /** Null where the engine can't tell: the target is gone. */
  currentPeriodSpending: number | null;
}

export type BudgetUpdate = Omit<Budget, 'id' | 'userId' | 'currentPeriodSpending'> & { budgetId: string };

export interface BudgetAlertRule {
  id: string;
  budgetId: string;
  /** Of a period's amount. */
  thresholdPercentage: number;
  webhookId: string;
  webhookType: string;
  isEnabled: boolean;
  /** Empty, or a time in the year 1: never. */
  lastAlertedAt: string;
}
export type RuleFields = Pick<BudgetAlertRule, 'thresholdPercentage' | 'webhookId' | 'webhookType' | 'isEnabled'>;

const ROOT = '/v1/qan/budgets';
const path = (budgetId: string) => pathTo`${ROOT}/${budgetId}`;
const rules = (budgetId: string) => `${path(budgetId)}/alert-rules`;
const rule = (budgetId: string, ruleId: string) => pathTo`${rules(budgetId)}/${ruleId}`;

interface Budgets {
  budgets?: Budget[] | null;
  budget?: Budget | null;
}

/** An organisation's budget has no target of its own. */
const WHOLE = { targetId: '', rbacAccessId: '' };

/** Some engines leave out a 0, which is not the null of an unknown spending. */
async function readBudgets(from: string, rbacAccessId?: string) {
  const answer = await filled(read<Budgets>(from, rbacAccessId), { budgets: [WHOLE], budget: WHOLE });
  const { budgets, budget } = answer.data ?? {};
  for (const each of [...(budgets ?? []), ...(budget ? [budget] : [])]) {
    if (!('currentPeriodSpending' in each)) Object.assign(each, { currentPeriodSpending: 0 });
  }
  return answer;
}

export const BudgetService = {
  listBudgets: (rbacAccessId?: string) => readBudgets(ROOT, rbacAccessId),
  createBudget: (budget: Budget) => write<{ budget?: Budget }>(ROOT, budget),
  getBudget: (budgetId: string, rbacAccessId?: string) => readBudgets(path(budgetId), rbacAccessId),
  updateBudget: (budgetId: string, update: BudgetUpdate) => put(path(budgetId), update),
  deleteBudget: (budgetId: string) => remove(path(budgetId)),
  listBudgetAlertRules: (budgetId: string, rbacAccessId?: string) =>
    filled(read<{ alertRules?: BudgetAlertRule[] | null }>(rules(budgetId), rbacAccessId), {
      alertRules: [{ isEnabled: false, webhookType: '' }],
    }),
  createBudgetAlertRule: (budgetId: string, fields: RuleFields) => write(rules(budgetId), { ...fields, budgetId }),
  updateBudgetAlertRule: (budgetId: string, ruleId: string, fields: RuleFields) => put(rule(budgetId, ruleId), fields),
  deleteBudgetAlertRule: (budgetId: string, ruleId: string) => remove(rule(budgetId, ruleId)),
};
