import { useLocation, useNavigate } from 'react-router';
import { useProvAccount } from '#page/api/useProvAccount.ts';
import { isAiUsageProvider } from '../usage/aiUsageProviders.ts';
import { type BillView, billScope, billViews, homeView } from './billViews.ts';

export interface BillsViews {
  /** Those that the current scope offers, in order. */
  tabs: BillView[];
  activeId: string;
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
  const account = useProvAccount(accountId, grant);
  const aiUsage = kind === 'all' || isAiUsageProvider(account.data?.data?.account?.type ?? '');
  const tabs = billViews(kind, shared, aiUsage);
  const home = homeView(tabs);
  const asked = params.get('tab');

  const onChange = (id: string) => {
    if (id === home) params.delete('tab');
    else params.set('tab', id);
    params.delete('report');
    void navigate({ pathname, search: params.toString() });
  };
  return { tabs, activeId: tabs.some(({ id }) => id === asked) ? asked! : home, onChange };
}
