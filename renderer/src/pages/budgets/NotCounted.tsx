import type { Budget, BudgetPeriod } from '#page/api/BudgetService.ts';
import { Unallocated } from '#page/billParts/aggregate/Unallocated.tsx';
import { lastMonthOf, monthOf } from './spending.ts';

/** How much of an organisation's costs its budget doesn't count. No single cost centre's lacks any of them. */
export function NotCounted({ budget, period }: { budget: Budget; period: BudgetPeriod }) {
  const { targetType, targetId, rbacAccessId, attributes } = budget;
  const { domainId = '', rulesetId = '' } = attributes;
  if (targetType !== 'unit' || rbacAccessId || !['', domainId].includes(targetId)) return null;
  const timePeriod = { start: monthOf(period), end: lastMonthOf(period) };
  return <Unallocated domainId={domainId} rulesetId={rulesetId} timePeriod={timePeriod} />;
}
