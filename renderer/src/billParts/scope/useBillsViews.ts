import { useLocation, useNavigate } from 'react-router';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useProvAccount } from '#page/api/useProvAccount.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { isAiUsageProvider } from '../usage/aiUsageProviders.ts';
import { type BillView, billScope, billViews, homeView } from './billViews.ts';
import { sharedScopes } from './sharedScopes.ts';

export interface BillsViews {
  /** Those that the current scope offers, in order. */
  tabs: BillView[];
  activeId: string;
  /** It isn't known yet whether there is one of AI usage: what would stand behind it has no place so far. */
  undecided: boolean;
  onChange: (id: string) => void;
}

export function useBillsViews(): BillsViews {
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  const scope = billScope(pathname);
  const { kind } = scope;
  const params = new URLSearchParams(search);
  const grant = params.get('grant') ?? undefined;
  const shared = Boolean(grant);
  const accountId = scope.kind === 'account' ? scope.accountId : '';
  const type = useProviderType(accountId, grant);
  const asked = params.get('tab');
  const undecided = kind === 'account' && type === undefined;
  const aiUsage = undecided ? asked === 'aiUsage' : isAiUsageProvider(type ?? '');
  const tabs = billViews(kind, shared, aiUsage);
  const home = homeView(tabs);

  const onChange = (id: string) => {
    if (id === home) params.delete('tab');
    else params.set('tab', id);
    params.delete('report');
    void navigate({ pathname, search: params.toString() });
  };
  return { tabs, activeId: tabs.some(({ id }) => id === asked) ? asked! : home, undecided, onChange };
}

/** Undefined until it is known. The scope tree has the lists already when another account is chosen there. */
function useProviderType(accountId: string, grant: string | undefined): string | undefined {
  const accounts = useOwnAccounts();
  const own = accounts.data?.data?.accountList;
  const shared = useSharedTargets().data?.data;
  const account = useProvAccount(accountId, grant);
  const listed = grant
    ? sharedScopes(shared).accounts.find(({ rbacAccessId }) => rbacAccessId === grant)?.accountType
    : own?.find(({ id }) => id === accountId)?.type;
  // The bare section goes on to an account once they are known.
  const loading = accountId ? account.loading : accounts.loading;
  return listed ?? (loading ? undefined : (account.data?.data?.account?.type ?? ''));
}
