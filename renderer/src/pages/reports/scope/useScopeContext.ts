import { useMemo } from 'react';
import { BillsService } from '#page/api/BillsService.ts';
import type { ReportSubscription } from '#page/api/notificationRecords.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import type { ReportScopeContext } from './ReportScopeContext.ts';

/** A later target replaces an earlier one: a team's grant wins over the user's own of the same account. */
const byKey = <Target>(targets: readonly Target[], keyOf: (target: Target) => string) =>
  new Map(targets.flatMap((target): [string, Target][] => (keyOf(target) ? [[keyOf(target), target]] : [])));

/** Looks up what reports point to. */
export function useScopeContext(reports: readonly ReportSubscription[]) {
  const { data: accounts, loading: accountsLoading } = useOwnAccounts();
  const { data: shared, loading: sharedLoading } = useSharedTargets();
  const { data: domains } = useOwnDomains();
  const { data: units } = useUnitNames(reports);

  const context = useMemo((): ReportScopeContext => {
    const { userTargets, teamTargetsList } = shared?.data ?? {};
    const targets = [userTargets ?? {}, ...(teamTargetsList ?? [])];
    const sharedAccounts = targets.flatMap(target => target.sharedAccounts ?? []);
    const sharedUnits = targets.flatMap(target => target.sharedUnits ?? []);
    return {
      accountMap: byKey(accounts?.data?.accountList ?? [], ({ id }) => id),
      accountsReady: accounts !== null,
      sharedAccounts: byKey(sharedAccounts, ({ rbacAccessId }) => rbacAccessId),
      sharedAccountsByAccountId: byKey(sharedAccounts, ({ accountId }) => accountId),
      sharedUnits: byKey(sharedUnits, ({ rbacAccessId }) => rbacAccessId),
      sharedUnitsByUnitId: byKey(sharedUnits, ({ id }) => id),
      sharedReady: shared !== null,
      domainMap: new Map((domains ?? []).map(({ id, name }) => [id, name])),
      unitMap: new Map((units ?? []).map(({ id, name }) => [id, name.slice(name.lastIndexOf('/') + 1)])),
    };
  }, [accounts, shared, domains, units]);
  return { context, loading: accountsLoading || sharedLoading };
}

/** The cost centres of all organisations that reports name; an organisation that can't be read is left out. */
function useUnitNames(reports: readonly ReportSubscription[]) {
  const domainIds = [
    ...new Set(
      reports.flatMap(({ type, payload }) => (type.startsWith('uBill') ? (payload?.domain?.domainId ?? '') : '')),
    ),
  ].filter(Boolean);
  const load = async () => {
    const answers = await Promise.allSettled(domainIds.map(id => BillsService.listUnits(id)));
    return answers.flatMap(answer => (answer.status === 'fulfilled' ? (answer.value.data?.list ?? []) : []));
  };
  return useAsyncData(load, [domainIds], { enabled: domainIds.length > 0 });
}
