import type { TFunction } from 'i18next';
import type { ReportSubscription } from '#page/api/notificationRecords.ts';
import type { SharedAccountTarget, SharedUnitTarget } from '#page/api/SharingService.ts';
import type { ReportScopeContext } from './ReportScopeContext.ts';

type ScopedReport = Pick<ReportSubscription, 'type' | 'payload'>;

/** Names no target; its accounts are gone; or its share has ended. */
export type InvalidReason = 'invalid' | 'deleted' | 'revoked';

export const isSharedScope = (type: string) => type === 'aBillRbac' || type === 'uBillRbac';
const isAccountScope = (type: string) => type === 'aBill' || type === 'aBillRbac';
const isDomainScope = (type: string) => type === 'uBill' || type === 'uBillRbac';

/** The accounts that an account report names. Older ones name them in a list. */
export function subAccountIds({ type, payload }: ScopedReport): string[] {
  if (!isAccountScope(type)) return [];
  const accounts = payload?.accounts?.length ? payload.accounts : [payload?.account];
  return accounts.flatMap(account => account?.accountId || []);
}

export function isEmptyScope({ type, payload }: ScopedReport): boolean {
  if (payload?.rbacAccessId) return false;
  if (isAccountScope(type)) return !payload?.accounts?.length && !payload?.account?.accountId;
  if (isDomainScope(type)) return !payload?.domain?.domainId && !payload?.domain?.unitId;
  return false;
}

/** Who has lost a share and got a new one of the same account still finds it. */
export function resolveSharedAccount(
  { payload }: ScopedReport,
  { sharedAccounts, sharedAccountsByAccountId }: ReportScopeContext,
): SharedAccountTarget | undefined {
  return (
    sharedAccounts.get(payload?.rbacAccessId ?? '') ?? sharedAccountsByAccountId.get(payload?.account?.accountId ?? '')
  );
}

export function resolveSharedUnit(
  { payload }: ScopedReport,
  { sharedUnits, sharedUnitsByUnitId }: ReportScopeContext,
): SharedUnitTarget | undefined {
  return sharedUnits.get(payload?.rbacAccessId ?? '') ?? sharedUnitsByUnitId.get(payload?.domain?.unitId ?? '');
}

/** Why a report's scope no longer holds, as far as the lookups can tell by now. */
export function subInvalidReason(report: ScopedReport, context: ReportScopeContext): InvalidReason | undefined {
  if (isEmptyScope(report)) return 'invalid';
  if (report.type === 'aBill') {
    const ids = context.accountsReady ? subAccountIds(report) : [];
    return ids.length > 0 && !ids.some(id => context.accountMap.has(id)) ? 'deleted' : undefined;
  }
  if (!isSharedScope(report.type) || !context.sharedReady) return undefined;
  const resolve = report.type === 'aBillRbac' ? resolveSharedAccount : resolveSharedUnit;
  return resolve(report, context) ? undefined : 'revoked';
}

/** The inventory's reports are named as the inventory is. */
export const scopeKindLabel = (t: TFunction<'notification'>, type: string): string =>
  t(`scopeLabel.${type}`, { defaultValue: type === 'resource' ? t('nav:resources') : type });
