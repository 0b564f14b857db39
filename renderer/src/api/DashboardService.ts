import { pathTo } from '#common/pathTo.ts';
import { put, read, remove, write } from './engineCalls.ts';

/** Stands for the id of a dashboard that was never saved. */
export const NEW_DASHBOARD_ID = 'new';

/** A dashboard as the engine keeps it: it never looks into the panels. */
export interface Dashboard {
  id: string;
  name: string;
  desc: string;
  /** A list, as JSON. */
  panels: string;
}

export interface DashboardListItem {
  id: string;
  name: string;
  updatedAt: string;
}

const ROOT = '/v1/qan/dashboards';
const path = (dashboardId: string) => pathTo`${ROOT}/${dashboardId}`;

export const DashboardService = {
  listDashboards: () => read<{ dashboards?: DashboardListItem[] | null }>(ROOT),
  addDashboard: (dashboard: Dashboard) => write<{ dashboardSum?: { id?: string } | null }>(ROOT, { dashboard }),
  getDashboard: (dashboardId: string) => read<{ dashboard?: Dashboard | null }>(path(dashboardId)),
  updateDashboard: (dashboardId: string, dashboard: Dashboard) => put(path(dashboardId), { dashboard }),
  deleteDashboard: (dashboardId: string) => remove(path(dashboardId)),
};
