/*
 * Reads the allocation progress for each month of a budget's period, joins the lists and shows the
 * unallocated share as a percentage. It applies only to a unit budget that has both a domain and a
 * ruleset and passes the check on its target.
 */
import { useTranslation } from 'react-i18next';
import { bucketsOf } from '#common/segments.ts';
import { AllocationService } from '#page/api/AllocationService.ts';
import type { Budget, BudgetPeriod } from '#page/api/BudgetService.ts';
import { oneOfMany } from '#page/api/oneOfMany.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { needsAllocation, orgProgress, unallocatedPercent } from '#page/billParts/aggregate/orgProgress.ts';
import { lastMonthOf, monthOf } from './spending.ts';

interface UnallocatedProps {
  budget: Budget;
  period: BudgetPeriod;
}

/** Says how much of an organisation's costs its budget doesn't count, since no cost centre bears them. */
export function Unallocated({ budget: { targetType, targetId, attributes }, period }: UnallocatedProps) {
  const { t } = useTranslation('home');
  const { domainId = '', rulesetId = '' } = attributes;
  const [start, end] = [monthOf(period), lastMonthOf(period)];
  // No single cost centre lacks any of it.
  const isLacking = targetType === 'unit' && ['', domainId].includes(targetId) && domainId !== '' && rulesetId !== '';
  // The same isLacking is passed to the read and checked again before drawing, because cached data
  // alone doesn't prove that this budget is concerned.
  const { data } = useRead(
    {
      queryKey: ['bills', 'budgetUnallocated', domainId, rulesetId, start, end],
      queryFn: async () => {
        const months = bucketsOf({ start, end }, 'monthly');
        const read = async (month: string) =>
          requireQuerySuccess(await oneOfMany(() => AllocationService.progress(domainId, rulesetId, month)));
        // The months are read side by side. If one of them rejects, the whole read does, so a
        // percentage is never worked out from part of the period.
        const answers = await Promise.all(months.map(read));
        // A month whose answer has no list adds nothing to the joined list.
        return orgProgress({ list: answers.flatMap(answer => answer.data?.list ?? []) });
      },
    },
    isLacking,
  );
  // The cache has it for the cost centres' budgets, too.
  if (!isLacking || !needsAllocation(data)) return null;
  return (
    <div className="text-caption font-normal text-muted-foreground">
      {t('todo.unallocatedStatus', { percent: unallocatedPercent(data) })}
    </div>
  );
}
