import { NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { unstored } from '#page/api/unstored.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';
import { initDashboard, startEditing, updatePanels } from '../editor/editorState.ts';
import { OpenDashboard } from '../editor/OpenDashboard.ts';
import { unsavedDashboards } from '../editor/unsavedDashboards.ts';
import { blankDashboard } from '../parsedDashboard.ts';

/** What a template hands to the page of a new dashboard, as the state of its address. */
export interface DashboardSeed {
  seedName?: string;
  seedPanels?: DashboardPanel[];
}

/** Who goes back to a seed finds its dashboard and doesn't make another. */
const madeFrom = new WeakMap<DashboardSeed, OpenDashboard>();

const withEdits = () => [...unstored].filter(each => each instanceof OpenDashboard);

/** Goes on storing what was left unsaved when the program ended. */
export function resumeUnsaved(owner: string): void {
  const pages = new Set(withEdits().map(({ page }) => page));
  for (const [page, unsaved] of Object.entries(unsavedDashboards())) {
    if (unsaved.owner === owner && !pages.has(page)) new OpenDashboard(owner, unsaved.id, page).resume(unsaved);
  }
}

/** The dashboard for a page that opens: one that was left with something to store, or a fresh one. */
export function openDashboard(owner: string, id: string, seed: DashboardSeed | null): OpenDashboard {
  resumeUnsaved(owner);
  const known = seed
    ? madeFrom.get(seed)
    : withEdits().find(each => !each.isShown && each.owner === owner && each.getState().id === id);
  if (known) return known;
  const dashboard = new OpenDashboard(owner, id);
  if (seed) madeFrom.set(seed, dashboard);
  if (id === NEW_DASHBOARD_ID) {
    dashboard.edit(initDashboard(blankDashboard(seed?.seedName)));
    dashboard.edit(startEditing);
    if (seed?.seedPanels) dashboard.edit(updatePanels(seed.seedPanels));
  }
  return dashboard;
}
