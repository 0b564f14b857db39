import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { sharedScopes } from '#page/billParts/scope/sharedScopes.ts';

export interface AccountOption {
  id: string;
  /** Provider type. */
  type: string;
  name: string;
  isFilterSupported: boolean;
  /** "" for the user's own account. */
  rbacAccessId: string;
}

/** Each way to an account is an entry of its own: a share may cover only a part of it. */
export const accountValueOf = (id: string, rbacAccessId: string) => (rbacAccessId ? `${id}::${rbacAccessId}` : id);

/** The user's own cloud accounts and those shared with them; one shared in two ways is there twice. */
export function usePanelAccounts() {
  const own = useOwnAccounts();
  const shared = useSharedTargets();
  const entries = [
    ...(own.data?.data?.accountList ?? []).map(({ id, type, name, isFilterSupported = true }) => ({
      account: { id, type, name, isFilterSupported, rbacAccessId: '' },
      grant: undefined,
    })),
    ...sharedScopes(shared.data?.data).accounts.map(grant => ({
      account: {
        id: grant.accountId,
        type: grant.accountType,
        name: grant.accountName,
        isFilterSupported: true,
        rbacAccessId: grant.rbacAccessId,
      },
      grant,
    })),
  ].map(entry => ({ ...entry, value: accountValueOf(entry.account.id, entry.account.rbacAccessId) }));
  return { own, shared, entries };
}
