import { sharedInPart, withdrawnFrom } from '#common/mergeBills.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { BriefAccount } from '#page/billParts/aggregate/BriefAccount.ts';
import { MissingBills, SharedInPart } from '#page/billParts/aggregate/MissingBills.tsx';
import { useMissingBills } from '#page/billParts/aggregate/useMissingBills.ts';
import { loadAccountBills, loadAllocated } from '../data/loadPanelModel.ts';
import type { PanelRange } from '../data/PanelChartModel.ts';
import type { PanelDataSource } from '../panelDataSource.ts';

const NONE: readonly BriefAccount[] = [];

/** Names the accounts whose bills a panel lacks, as where a sync has stopped, or has in part. It doesn't wait for them. */
export function LackingBills({ source, range }: { source: PanelDataSource; range: PanelRange }) {
  const bills = useAsyncData(() => loadAccountBills(source, range), [source, range]).data ?? NONE;
  const allocated = useAsyncData(() => loadAllocated(source, range), [source, range]).data ?? [];
  return (
    <>
      <MissingBills accounts={[...new Set([...useMissingBills(bills, range.to), ...withdrawnFrom(allocated)])]} />
      <SharedInPart accounts={sharedInPart(allocated)} />
    </>
  );
}
