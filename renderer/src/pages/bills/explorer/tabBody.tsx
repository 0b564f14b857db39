import type { ReactNode } from 'react';
import { DashboardTab } from '../dashboardTab/DashboardTab.tsx';
import { ExplorerView } from './ExplorerView.tsx';

/** The view of an account's bill that stands under a tab. What another user shared has no views for its owner only. */
export function tabBody(tab: string, isShared: boolean): ReactNode {
  if (tab === 'dashboard' && !isShared) return <DashboardTab />;
  return <ExplorerView />;
}
