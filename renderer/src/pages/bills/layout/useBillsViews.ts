import { useMemo } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { type BillScope, type BillView, billScope, billViews, homeView } from './billViews.ts';

/** The views that exist so far. The others take no room in the bar. */
const READY: Record<BillScope['kind'], readonly string[]> = {
  account: ['overview', 'explorer', 'anomaly', 'dashboard'],
  all: ['explorer'],
  allocation: ['explorer'],
};

export interface BillsViews {
  /** Those that the current scope offers, in order. */
  tabs: BillView[];
  activeId: string;
  onChange: (id: string) => void;
}

export function useBillsViews(): BillsViews {
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  const { kind } = billScope(pathname);
  const params = new URLSearchParams(search);
  const shared = Boolean(params.get('grant'));
  const tabs = useMemo(
    () => billViews(kind, shared, false).filter(({ id }) => READY[kind].includes(id)),
    [kind, shared],
  );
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
