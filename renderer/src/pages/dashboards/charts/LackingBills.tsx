import { useTranslation } from 'react-i18next';
import { sharedInPart, withdrawnFrom } from '#common/mergeBills.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { BriefAccount } from '#page/billParts/aggregate/BriefAccount.ts';
import { MissingBills, SharedInPart } from '#page/billParts/aggregate/MissingBills.tsx';
import { needsAllocation, type OrgProgress, unallocatedPercent } from '#page/billParts/aggregate/orgProgress.ts';
import { useMissingBills } from '#page/billParts/aggregate/useMissingBills.ts';
import { usePeriodLabel } from '#page/components/period/usePeriodLabel.ts';
import { labelled } from '#page/config/labelled.ts';
import { loadAccountBills, loadAllocated, loadProgress } from '../data/loadPanelModel.ts';
import type { PanelRange } from '../data/PanelChartModel.ts';
import type { PanelDataSource } from '../panelDataSource.ts';

const NONE: readonly BriefAccount[] = [];

/**
 * Names the accounts whose bills a panel lacks, as where a sync has stopped, or has in part, and says how much of their costs
 * no cost centre bears. It doesn't wait for that.
 */
export function LackingBills({ source, range }: { source: PanelDataSource; range: PanelRange }) {
  const { t } = useTranslation('home');
  const periodLabel = usePeriodLabel();
  const bills = useAsyncData(() => loadAccountBills(source, range), [source, range]).data ?? NONE;
  const allocated = useAsyncData(() => loadAllocated(source, range), [source, range]).data ?? [];
  const progress = useAsyncData(() => loadProgress(source, range), [source, range]).data;
  const unallocated = (of: OrgProgress) => t('todo.unallocatedStatus', { percent: unallocatedPercent(of) });
  return (
    <>
      {needsAllocation(progress) && (
        <p className="text-caption text-muted-foreground">
          {progress.months ? labelled(periodLabel(progress.months), unallocated(progress)) : unallocated(progress)}
        </p>
      )}
      <MissingBills accounts={[...new Set([...useMissingBills(bills, range.to), ...withdrawnFrom(allocated)])]} />
      <SharedInPart accounts={sharedInPart(allocated)} />
    </>
  );
}
