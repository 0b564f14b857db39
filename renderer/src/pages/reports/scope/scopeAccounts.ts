import type { ReportSubscription } from '#page/api/notificationRecords.ts';
import type { ReportScopeContext } from './ReportScopeContext.ts';
import { isSharedScope, resolveSharedAccount } from './reportScopes.ts';

export interface ScopeAccount {
  id: string;
  /** "" where nothing knows it. */
  name: string;
  type: string;
}

/** The accounts that a report covers, named by whatever still knows them. */
export function scopeAccounts(report: ReportSubscription, context: ReportScopeContext): ScopeAccount[] {
  return storedAccounts(report, context).map(({ accountId, accountName, accountType }) => {
    const own = context.accountMap.get(accountId);
    return { id: accountId, name: own?.name || accountName || '', type: own?.type || accountType || '' };
  });
}

function storedAccounts(report: ReportSubscription, context: ReportScopeContext) {
  const { type, payload } = report;
  const shared = isSharedScope(type) ? resolveSharedAccount(report, context) : undefined;
  if (shared) return [shared];
  if (payload?.accounts?.length) return payload.accounts;
  const { account, rbacAccessId } = payload ?? {};
  if (account?.accountId || account?.accountName || account?.accountType) return [account];
  const unnamed = { accountId: rbacAccessId ?? '', accountName: '', accountType: '' };
  return isSharedScope(type) && rbacAccessId ? [unnamed] : [];
}
