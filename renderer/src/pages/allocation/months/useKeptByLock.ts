import type { BillGroup, UBill } from '#common/billRecords.ts';
import { AllocationService } from '#page/api/AllocationService.ts';
import { BillsService } from '#page/api/BillsService.ts';
import type { Unit } from '#page/api/organisationCalls.ts';
import { qk } from '#page/api/queryKeys.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { SharingService } from '#page/api/SharingService.ts';
import { useRead } from '#page/api/useRead.ts';
import { findUnit } from '#page/billParts/scope/scopeTree/unitTree.ts';
import { sharedScopes } from '#page/billParts/scope/sharedScopes.ts';
import { getDefaultCurrency } from '#page/config/currency.ts';

interface LockedMonth {
  domainId: string;
  rulesetId: string;
  month: string;
  locked: boolean;
}

/**
 * Names what bears or brings costs in a locked month though the organisation has lost it since, as an office that was closed: no
 * later lock would bring that back. `asking`: the names may still change.
 */
export function useKeptByLock({ domainId, rulesetId, month, locked }: LockedMonth) {
  const { data, loading, refreshing } = useRead(
    {
      queryKey: [...qk.allocation.ruleset(domainId, rulesetId), 'keptByLock', month],
      queryFn: async () => {
        const query = {
          rulesetId,
          granularity: 'monthly',
          timePeriod: { start: month, end: month },
          toCurrency: getDefaultCurrency(),
        } as const;
        const [bills, units, accounts, targets] = await Promise.all([
          BillsService.listDBills(domainId, query),
          BillsService.listUnits(domainId),
          AllocationService.listAccounts(domainId, rulesetId),
          SharingService.listSharedTargets(),
        ]);
        const [bill] = requireQuerySuccess(bills).data?.dataPlane?.bills ?? [];
        const shared = new Set(
          sharedScopes(requireQuerySuccess(targets).data).accounts.map(({ accountId }) => accountId),
        );
        // An account that others no longer share stays bound, in case that they do again.
        const bound = (requireQuerySuccess(accounts).data?.list ?? []).filter(
          ({ accountId, rbacAccessId }) => !rbacAccessId || shared.has(accountId),
        );
        return lostSince(bill, requireQuerySuccess(units).data?.tree, new Set(bound.map(({ accountId }) => accountId)));
      },
    },
    locked,
  );
  return { names: (locked && data) || [], asking: locked && (loading || refreshing) };
}

const hasCost = ({ payment, invoice }: Partial<Pick<BillGroup, 'payment' | 'invoice'>>) =>
  Boolean(payment?.curr?.total || invoice?.curr?.total);

function lostSince(
  bill: Pick<UBill, 'billByAccount'> | undefined,
  tree: Unit | null | undefined,
  bound: ReadonlySet<string>,
): string[] {
  const isGone = (unitId = '') => {
    const unit = findUnit(tree, unitId);
    return !unit || unit.mountPoint?.broken;
  };
  const accounts = (bill?.billByAccount ?? []).filter(hasCost);
  const units = accounts.flatMap(({ groups }) => groups ?? []).filter(group => hasCost(group) && isGone(group.unitId));
  const others = accounts.filter(({ accountId, mountPoint }) => !mountPoint && !bound.has(accountId));
  return [
    ...new Set([
      ...units.map(({ unitId = '', unitName }) => unitName?.replace(/^\/+/, '') || unitId),
      ...others.map(({ accountName }) => accountName),
    ]),
  ];
}
