import { useTranslation } from 'react-i18next';
import type { TimePeriod } from '#common/billRecords.ts';
import { monthEnd } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';
import { AllocationService } from '#page/api/AllocationService.ts';
import { oneOfMany } from '#page/api/oneOfMany.ts';
import { readShared } from '#page/api/queryClient.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { usePeriodLabel } from '#page/components/period/usePeriodLabel.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { labelled } from '#page/config/labelled.ts';
import { needsAllocation, orgProgress, unallocatedPercent } from './orgProgress.ts';

interface UnallocatedProps {
  /** One's own: colleagues aren't told. */
  domainId: string;
  rulesetId: string;
  /** Months or days. */
  timePeriod: TimePeriod;
}

/** Says how much of an organisation's costs a view of it lacks, since no cost centre bears them. */
export function Unallocated({ domainId, rulesetId, timePeriod }: UnallocatedProps) {
  const { t } = useTranslation('home');
  const periodLabel = usePeriodLabel();
  const [start, end] = [timePeriod.start.slice(0, 7), timePeriod.end.slice(0, 7)];
  const thisMonth = useCurrentMonth();
  // Nothing has been billed in months to come.
  const until = end < thisMonth ? end : thisMonth;
  const { data } = useRead(
    {
      queryKey: ['bills', 'unallocated', domainId, rulesetId, start, until],
      queryFn: async () => {
        const months = bucketsOf({ start, end: until }, 'monthly');
        // The months of a budget, and the panels of a dashboard, come into sight one after another.
        const read = (month: string) =>
          readShared({
            queryKey: ['bills', 'progress', domainId, rulesetId, month],
            queryFn: async () =>
              requireQuerySuccess(await oneOfMany(() => AllocationService.progress(domainId, rulesetId, month))),
            staleTime: 20_000,
          });
        const answers = await Promise.all(months.map(read));
        return orgProgress({ list: answers.flatMap(answer => answer.data?.list ?? []) });
      },
    },
    domainId !== '' && rulesetId !== '',
  );
  if (!needsAllocation(data)) return null;
  const text = t('todo.unallocatedStatus', { percent: unallocatedPercent(data) });
  // It is known of whole months alone.
  const [first, last] = [`${start}-01`, monthEnd(`${end}-01`)];
  const isCut = timePeriod.start.length > 7 && (timePeriod.start !== first || timePeriod.end !== last);
  return (
    <div className="text-caption font-normal text-muted-foreground">
      {isCut ? labelled(periodLabel(`${first}~${last}`), text) : text}
    </div>
  );
}
