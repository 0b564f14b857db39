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
  return owner && <OpenedDashboard key={dashboardId} id={dashboardId} owner={owner} />;
}

function OpenedDashboard({ id, owner }: { id: string; owner: string }) {
  const seed = useLocation().state as DashboardSeed | null;
  const [dashboard] = useState(() => openDashboard(owner, id, seed));
  return (
    <DashboardEditorProvider dashboard={dashboard}>
      <DashboardLoader />
    </DashboardEditorProvider>
  );
}
