import { sharedInPart, withdrawnFrom } from '#common/mergeBills.ts';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { BriefAccount } from '#page/billParts/aggregate/BriefAccount.ts';
import {
  BilledMonths,
  BillsToCome,
  EnteredPayments,
  MissingBills,
  SharedInPart,
} from '#page/billParts/aggregate/MissingBills.tsx';
import { Unallocated } from '#page/billParts/aggregate/Unallocated.tsx';
import { useMissingBills } from '#page/billParts/aggregate/useMissingBills.ts';
import { inWholeMonths } from '../dashboardPeriod.ts';
import { loadAccountBills, loadAllocated, loadSharedDays } from '../data/loadPanelModel.ts';
import type { PanelRange } from '../data/PanelChartModel.ts';
import { isOfMoney, isOfOneAccount, type PanelDataSource } from '../panelDataSource.ts';

interface LackingBillsProps {
  source: PanelDataSource;
  range: PanelRange;
  /** No months are drawn, which would show where the bills begin. */
  isSum?: boolean;
}

const NONE: readonly BriefAccount[] = [];

/**
 * Names the accounts whose bills a panel lacks, as where a sync has stopped or an invoice is still to come, or has in part, and
 * says how much of their costs no cost centre bears. It doesn't wait for that.
 */
export function LackingBills(props: LackingBillsProps) {
  const { rbacAccessId } = props.source;
  return (
    <GrantContext value={{ rbacAccessId, isShared: !!rbacAccessId }}>
      <Notes {...props} />
    </GrantContext>
  );
}

function Notes({ source, range, isSum = false }: LackingBillsProps) {
  const { type, domainId = '', rulesetId = '', rbacAccessId } = source;
  const { from, to } = inWholeMonths(range);
  const bills = useAsyncData(() => loadAccountBills(source, range), [source, range]).data ?? NONE;
  const allocated = useAsyncData(() => loadAllocated(source, range), [source, range]).data ?? [];
  const days = useAsyncData(() => loadSharedDays(source, range), [source, range]).data ?? [];
  return (
    <>
      {type === 'dBills' && !rbacAccessId && (
        <Unallocated domainId={domainId} rulesetId={rulesetId} timePeriod={{ start: from, end: to }} />
      )}
      {isSum && <BilledMonths bills={bills} start={from} end={to} />}
      <MissingBills
        accounts={[...new Set([...useMissingBills(bills, range.to, days), ...withdrawnFrom(allocated)])]}
        bills={bills}
      />
      {isOfOneAccount(type) && isOfMoney(type) && <EnteredPayments bills={bills} />}
      <BillsToCome accounts={bills} end={range.to} days={days} />
      <SharedInPart accounts={sharedInPart(allocated)} />
    </>
  );
}
