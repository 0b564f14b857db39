import { useState } from 'react';
import { useLocation, useParams } from 'react-router';
import { NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { useDataOwner } from '#page/app/context/useDataOwner.ts';
import { DashboardEditorProvider } from '../editor/DashboardEditor.tsx';
import { DashboardLoader } from './DashboardLoader.tsx';
import { type DashboardSeed, openDashboard } from './openDashboards.ts';

/** The page of one dashboard. */
export function DashboardLayout() {
  const { dashboardId = NEW_DASHBOARD_ID } = useParams();
  const owner = useDataOwner();
  return owner && <OpenedDashboard id={dashboardId} owner={owner} />;
}

function OpenedDashboard({ id, owner }: { id: string; owner: string }) {
  const seed = useLocation().state as DashboardSeed | null;
  const open = () => ({ id, dashboard: openDashboard(owner, id, seed) });
  const [shown, setShown] = useState(open);
  let { dashboard } = shown;
  if (shown.id !== id) {
    // A new one that has got its address goes on as it is: with its period, its currency and what can be undone.
    const next = dashboard.getState().id === id ? { id, dashboard } : open();
    ({ dashboard } = next);
    setShown(next);
  }
  return (
    <DashboardEditorProvider key={dashboard.page} dashboard={dashboard}>
      <DashboardLoader />
    </DashboardEditorProvider>
  );
}
