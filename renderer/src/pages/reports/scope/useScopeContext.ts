import { useMemo } from 'react';
import { namedUnits, partOfPath } from '#common/namedUnits.ts';
import { BillsService } from '#page/api/BillsService.ts';
import type { ReportSubscription } from '#page/api/notificationRecords.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { billedUnits } from '#page/api/useUnitList.ts';
import type { ReportScopeContext } from './ReportScopeContext.ts';

/** A later target replaces an earlier one: a team's grant wins over the user's own of the same account. */
const byKey = <Target>(targets: readonly Target[], keyOf: (target: Target) => string) =>
  new Map(targets.flatMap((target): [string, Target][] => (keyOf(target) ? [[keyOf(target), target]] : [])));

/** Looks up what reports point to. */
export function useScopeContext(reports: readonly ReportSubscription[]) {
  const accountRead = useOwnAccounts();
  const sharedRead = useSharedTargets();
  const domainRead = useOwnDomains();
  const { data: accounts } = accountRead;
  const { data: shared } = sharedRead;
  const { data: domains } = domainRead;
  const { data: units } = useUnitNames(reports);

  const context = useMemo((): ReportScopeContext => {
    const { userTargets, teamTargetsList } = shared?.data ?? {};
    const targets = [userTargets ?? {}, ...(teamTargetsList ?? [])];
    const sharedAccounts = targets.flatMap(target => target.sharedAccounts ?? []);
    const sharedUnits = targets.flatMap(target => target.sharedUnits ?? []);
    const domainMap = new Map((domains ?? []).map(({ id, name }) => [id, name]));
    // Each department may have its "Finance".
    const paths = (units ?? []).map(({ id, name, domainId }) => ({
      id,
      name: `${partOfPath(domainMap.get(domainId) ?? '')}${name}`,
    }));
    return {
      accountMap: byKey(accounts?.data?.accountList ?? [], ({ id }) => id),
      accountsReady: accounts !== null,
      sharedAccounts: byKey(sharedAccounts, ({ rbacAccessId }) => rbacAccessId),
      sharedAccountsByAccountId: byKey(sharedAccounts, ({ accountId }) => accountId),
      sharedUnits: byKey(sharedUnits, ({ rbacAccessId }) => rbacAccessId),
      sharedReady: shared !== null,
      domainMap,
      unitMap: new Map(namedUnits(paths).map(({ id, shortName }) => [id, shortName])),
    };
  }, [accounts, shared, domains, units]);
  const has = (...types: string[]) => reports.some(({ type }) => types.includes(type));
  const needed = [
    has('aBill', 'resource') ? accountRead : [],
    has('aBillRbac', 'uBillRbac') ? sharedRead : [],
    has('uBill') ? domainRead : [],
  ].flat();
  return {
    context,
    loading: accountRead.loading || sharedRead.loading,
    /** What reports need and couldn't be read: they are named by their ids then, and none is called deleted. */
    unread: needed.filter(({ data, cause }) => data === null && cause !== null),
  };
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
    return answers.flatMap((answer, place) => {
      const list = answer.status === 'fulfilled' ? billedUnits(answer.value.data) : [];
      return list.filter(({ name }) => name !== '/').map(unit => ({ ...unit, domainId: domainIds[place]! }));
    });
  };
  return useAsyncData(load, [domainIds], { enabled: domainIds.length > 0 });
}
