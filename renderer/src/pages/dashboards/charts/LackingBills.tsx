import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { BriefAccount } from '#page/billParts/aggregate/BriefAccount.ts';
import { MissingBills } from '#page/billParts/aggregate/MissingBills.tsx';
import { useMissingBills } from '#page/billParts/aggregate/useMissingBills.ts';
import { loadAccountBills, loadWithdrawn } from '../data/loadPanelModel.ts';
import type { PanelRange } from '../data/PanelChartModel.ts';
import type { PanelDataSource } from '../panelDataSource.ts';

const NONE: readonly BriefAccount[] = [];

/** Names the accounts whose bills a panel lacks, as where a sync has stopped. The panel doesn't wait for it. */
export function LackingBills({ source, range }: { source: PanelDataSource; range: PanelRange }) {
  const bills = useAsyncData(() => loadAccountBills(source, range), [source, range]).data ?? NONE;
  const withdrawn = useAsyncData(() => loadWithdrawn(source, range), [source, range]).data ?? [];
  return <MissingBills accounts={[...useMissingBills(bills, range.to), ...withdrawn]} />;
}
