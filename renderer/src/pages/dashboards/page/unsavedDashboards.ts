import { NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { qk } from '#page/api/queryKeys.ts';
import type { ParsedDashboard } from '../parsedDashboard.ts';

// What the engine didn't take of a dashboard, until that is opened again. An engine that has stopped is started anew with
// a reload of the page, so this outlives one. Only a dashboard without an id of its own doesn't: it could come back to
// another user or workspace, and goes with the page's cache.

interface UnsavedDashboard {
  /** What the edits were made on: others may have stored theirs since. */
  before: ParsedDashboard | null;
  edited: ParsedDashboard;
}

/** Two engines may know a dashboard by the same id, where one began with a copy of the other's data. */
const itemOf = (workspaceId: string, id: string) => `dashboards.unsaved.${workspaceId}.${id}`;

export function keepUnsaved(workspaceId: string, id: string, unsaved: UnsavedDashboard): void {
  if (id !== NEW_DASHBOARD_ID) {
    sessionStorage.setItem(itemOf(workspaceId, id), JSON.stringify(unsaved));
    return;
  }
  const key = qk.dashboards.unsaved(id);
  queryClient.setQueryDefaults(key, { gcTime: Infinity });
  queryClient.setQueryData(key, unsaved);
}

export function unsavedOf(workspaceId: string, id: string): UnsavedDashboard | undefined {
  if (id === NEW_DASHBOARD_ID) return queryClient.getQueryData(qk.dashboards.unsaved(id));
  const kept = sessionStorage.getItem(itemOf(workspaceId, id));
  return kept === null ? undefined : (JSON.parse(kept) as UnsavedDashboard);
}

export function forgetUnsaved(workspaceId: string, id: string): void {
  sessionStorage.removeItem(itemOf(workspaceId, id));
  queryClient.removeQueries({ queryKey: qk.dashboards.unsaved(id) });
}
